/*
 * Shows one case for reading, drawn from a table of cards. The page's input goes through
 * addressedRecord to a uuid, and an effect hands that to the editor's load. The template then
 * takes the name from the editor's record and gives the same editor to the cards, so both show the
 * same case.
 */
import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import type { Case } from '../../../database/entities/cases/case';
import { CASE_RELATIONS, CaseService } from '../../../services/cases/case.service';
import { addressedRecord } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { joinedAccountName } from '../../../shared/pages/record-texts';

/**
 * Puts the label under 'cases.form.', so field('owner', 'owner_fullname') gets the label
 * 'cases.form.owner'. The extras are spread last and therefore win over label and name. Fields
 * labelled from another group, such as the contact's phone, are written out as whole objects.
 */
const field = (label: string, name: keyof Case & string, more: Partial<RecordField<Case>> = {}): RecordField<Case> => ({
  label: `cases.form.${label}`,
  name,
  ...more,
});

const CARDS: RecordCard<Case>[] = [
  {
    fields: [
      field('summary', 'summary', { wide: true }),
      field('description', 'description', { kind: 'long' }),
      field('internalStatus', 'internal_status_value'),
      field('customerStatus', 'customer_status_value'),
      field('source', 'source_value'),
    ],
  },
  {
    title: 'cases.form.symptoms',
    fields: [
      field('symptomL1', 'symptom_level_1_value'),
      field('symptomL2', 'symptom_level_2_value'),
      field('symptomL3', 'symptom_level_3_value'),
    ],
  },
  {
    title: 'cases.form.people',
    fields: [
      field('owner', 'owner_fullname'),
      field('reporter', 'reporter_fullname'),
      field('assignee', 'assigned_user_fullname'),
    ],
  },
  {
    title: 'cases.form.contactInformation',
    fields: [
      field('account', 'account_name', { text: joinedAccountName('account') }),
      field('address', 'address_address'),
      field('contact', 'contact_full_name'),
      { label: 'contacts.form.phone', name: 'contact_phone' },
      { label: 'contacts.form.mobile', name: 'contact_mobile' },
    ],
  },
];

/** A case of a customer. It is worked on elsewhere. */
@Component({
  selector: 'page-case-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordCardsComponent, RecordPageComponent],
  template: `<app-record-page title="cases.detail" [editor]="editor" [name]="editor.record()?.display_name">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-record-page>`,
})
export class CaseDetailPage {
  /** The record to show, as the address names it. */
  readonly case = input<string>();

  /**
   * Has to stay a field initialiser: inject works there, but would throw in a method called later.
   */
  protected readonly editor = recordEditor({
    service: inject(CaseService),
    relations: CASE_RELATIONS,
    readonly: () => true,
  });
  protected readonly cards = CARDS;

  constructor() {
    effect(() => {
      const { uuid } = addressedRecord(this.case());
      // Without untracked, signals that load reads before its first await would become
      // dependencies of the effect, and a change in the editor could start the load again. The
      // case input is read outside it, so a new address does load again.
      untracked(() => void this.editor.load(uuid));
    });
  }
}
