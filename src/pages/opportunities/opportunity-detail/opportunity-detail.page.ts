/*
 * Shows one opportunity and lets the user edit it, move it to another phase, close it or reopen
 * it. The uuid given as input makes the editor load a record, and the name, badge, cards, footer
 * buttons and phase bar all follow from that editor's record. Typed fields wait for the editor's
 * save, while a phase or a status goes through editor.store at once. Entering a phase also makes a
 * row in the phase history and sends it. Closing first asks for a reason in a modal, and without
 * an answer the status stays as it is.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { checkmarkCircleOutline, closeCircleOutline, refreshOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import { Opportunity, OpportunityStatus } from '../../../database/entities/opportunities/opportunity';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { AccountOpportunityPhaseService } from '../../../services/accounts/account-opportunity-phase.service';
import { CompetitorService } from '../../../services/opportunities/competitor.service';
import { OPPORTUNITY_RELATIONS, OpportunityService } from '../../../services/opportunities/opportunity.service';
import { liveRead } from '../../../shared/lists/live-read';
import { RelatedListComponent } from '../../../shared/lists/related-list.component';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { numberedName } from '../../../shared/pages/record-texts';
import { standardListChoices } from '../../../shared/pages/standard-list-choices';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../shared/ui/action.component';
import type { StatusBadge } from '../../../shared/ui/approval-tone';
import type { BadgeTone } from '../../../shared/ui/badge.component';
import { CloseOpportunityModal } from './close-opportunity.modal';
import { opportunityCards } from './opportunity-cards';
import { PhaseBarComponent } from './phase-bar.component';
import { phaseHistory } from './phase-history';
import type { Phase } from './phases';

const { CLOSED_AS_LOST, CLOSED_AS_WON, OPEN } = OpportunityStatus;

const TEXTS = 'stdlistitems.selectionopportunitystatus';
/**
 * Keyed by status id. The type admits undefined because a lookup with an id that has no entry
 * gives no badge.
 */
const BADGES: Record<number, StatusBadge | undefined> = {
  [OPEN]: { tone: 'open', text: `${TEXTS}.open` },
  [CLOSED_AS_WON]: { tone: 'good', text: `${TEXTS}.closedaswon` },
  [CLOSED_AS_LOST]: { tone: 'bad', text: `${TEXTS}.closedaslost` },
};

/**
 * What a save asks for. The satisfies clause checks each name against Opportunity but keeps the
 * literal types, so a misspelt name here or in the filter below does not compile.
 */
const REQUIRED = [
  'type_id',
  'planned_closing_date',
  'name',
  'account_id',
  'currency_id',
  'estimated_yearly_value',
  'commercial_probability_percentage',
  'ibp_demand_plan_id',
] as const satisfies (keyof Opportunity)[];

/**
 * One button of the footer. The template tracks the buttons by label, so no two in a list may
 * share one.
 */
interface Action {
  /** A translation key. */
  label: string;
  icon: string;
  /**
   * Also the CSS class of the button: good, bad and wait have a rule in the component's styles,
   * and another tone would need one to be coloured.
   */
  tone: BadgeTone;
  /**
   * The template ignores the result, but the functions below return their promise, so that a
   * caller can wait for the end.
   */
  run: () => unknown;
}

/**
 * An opportunity from the first lead to its end. Phase and status change at a tap, whether or not the rest is being
 * edited.
 */
@Component({
  selector: 'page-opportunity-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    PhaseBarComponent,
    RecordCardsComponent,
    RecordPageComponent,
    RelatedListComponent,
  ],
  template: `<app-record-page title="opportunities.detail" [editor]="editor" [name]="name()" [badge]="badge()">
    @if (editor.record(); as opportunity) {
      <app-phase-bar
        slot="top"
        [phaseId]="opportunity.phase_id"
        [disabled]="editor.isSaving()"
        (entered)="enter($event)"
      />
    }
    <app-record-cards [editor]="editor" [cards]="cards" />
    @for (id of ids(); track id) {
      <app-related-list [list]="history" [owner]="id" />
    }
    @if (actions().length) {
      <app-action-bar slot="footer">
        @for (action of actions(); track action.label) {
          <app-action
            [class]="action.tone"
            [label]="action.label"
            [icon]="action.icon"
            [disabled]="editor.isSaving()"
            (tapped)="action.run()"
          />
        }
      </app-action-bar>
    }
  </app-record-page>`,
  styles: `
    .good {
      --link: var(--good);
    }
    .bad {
      --link: var(--bad);
    }
    .wait {
      --link: var(--wait);
    }
  `,
})
export class OpportunityDetailPage {
  private readonly competitors = inject(CompetitorService);
  private readonly phases = inject(AccountOpportunityPhaseService);
  private readonly pickers = inject(PickerService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly opportunity_uuid = input<string>();

  /**
   * The required fields are a function because they depend on the record: of the eight names in
   * REQUIRED, one with a temporary classification needs seven.
   */
  protected readonly editor = recordEditor({
    service: inject(OpportunityService),
    relations: OPPORTUNITY_RELATIONS,
    // Contracts and projects have no yearly value to enter.
    required: (opportunity) =>
      REQUIRED.filter((name) => name !== 'estimated_yearly_value' || !opportunity.is_classification_temporary),
    messages: { saved: 'opportunities.message.info.saveSucceed', incomplete: 'opportunities.message.info.validate' },
  });
  /** As text, so that typing does not read them anew. */
  private readonly competitorsIds = computed(() => this.editor.record()?.competitors_ids);
  /**
   * The competitors that the record names. The read depends on the computed text above rather than
   * on the record: a computed that gives an equal string again does not notify, so a changed name
   * or value starts no new read.
   */
  private readonly rivals = liveRead({
    // An Opportunity made for the call, carrying nothing but the ids, is enough for the lookup.
    read: () => this.competitors.of(new Opportunity({ competitors_ids: this.competitorsIds() })),
    tables: ['competitors'],
  });

  /**
   * The competitors go in as a signal, so the card follows when their read ends. Two of them show
   * as "Dulcora, Kemsol", and none, or a read still under way, as an empty text.
   */
  protected readonly cards = opportunityCards({
    types: standardListChoices('SelectionOpportunityType'),
    classifications: standardListChoices('SelectionOpportunityClassification'),
    competitors: computed(() => (this.rivals.value() ?? []).map(({ name }) => name).join(', ')),
  });
  protected readonly history = phaseHistory();

  /** Another opportunity begins its history anew; what is typed does not. */
  protected readonly ids = computed(() => [this.editor.record()?.id ?? []].flat());
  protected readonly name = computed(() => {
    const opportunity = this.editor.record();
    return opportunity && numberedName(opportunity.name, opportunity);
  });
  protected readonly badge = computed(() => BADGES[this.editor.record()?.status_id ?? 0]);
  /**
   * A closed record offers only its reopening, an open one both ways of closing. Without a record
   * the status is undefined, which is not OPEN, so the list is empty and the footer is left out.
   */
  protected readonly actions = computed((): Action[] => {
    const opportunity = this.editor.record();
    if (opportunity?.is_closed) {
      return [{ label: 'opportunities.reopen', icon: refreshOutline, tone: 'wait', run: () => this.reopen() }];
    }
    if (opportunity?.status_id !== OPEN) return [];
    return [
      { label: 'opportunities.closeAsWon', icon: checkmarkCircleOutline, tone: 'good', run: () => this.close(true) },
      { label: 'opportunities.closeAsLost', icon: closeCircleOutline, tone: 'bad', run: () => this.close(false) },
    ];
  });

  constructor() {
    // Runs again when the uuid input changes, and only then. Loading is untracked because a signal
    // read inside it would become a dependency too, and its change would load the record again
    // over what is being typed.
    effect(() => {
      const uuid = this.opportunity_uuid();
      untracked(() => void this.editor.load(uuid));
    });
  }

  /** The new phase says how likely the deal is, whatever was typed. */
  protected async enter({ id: phase_id, probability }: Phase): Promise<void> {
    // The phase bar, whose tap leads here, is drawn only while there is a record, hence the
    // assertion.
    const { id } = this.editor.record()!;
    // Only these two fields are handed over, so other typed values stay in the editor, unsaved.
    // With 99 typed as the probability, a tap on the proposal phase puts 50 in its place.
    await this.editor.store({ phase_id, commercial_probability_percentage: probability }, async (changes) => {
      // The phase id comes after the spread so that it wins over one in the changes. The uuid of
      // the row that comes back is needed to send that row.
      const { uuid } = await this.phases.enter({ ...changes, phase_id }, id!);
      // Awaited within the callback, so that a failure here rejects the promise that store was
      // given.
      await this.savedRecords.send({ table: this.phases.getTableName(), uuid }, 'with the synchronisation');
    });
  }

  /**
   * Waits for the modal before anything is stored. Its answer is spread into the opportunity as it
   * is, so the modal has to answer with fields of that entity, such as close_reason_id.
   */
  private async close(isWon: boolean): Promise<void> {
    // Competitors are handed over only for a loss. They are those read by the time of the tap, so
    // the list is empty if the read has not ended.
    const reason = await this.pickers.open(
      CloseOpportunityModal,
      isWon ? {} : { competitors: this.rivals.value() ?? [] },
    );
    if (reason) await this.setStatus(isWon ? CLOSED_AS_WON : CLOSED_AS_LOST, reason, 'success');
  }

  private reopen(): Promise<void> {
    // The fields are set to null by name, because one left out of the changes would keep its
    // stored value and an open opportunity would still carry its old reason.
    return this.setStatus(OPEN, { close_reason_id: null, close_reason: null, lost_to_competitor_id: null }, 'reopened');
  }

  /**
   * The status comes after the spread, so a reason cannot override it. The toast waits for store
   * and appears only if its result is truthy; the text is the last part of the translation key, as
   * in closeOpportunity.reopened.
   */
  private async setStatus(status_id: OpportunityStatus, reason: Partial<Opportunity>, text: string): Promise<void> {
    if (await this.editor.store({ ...reason, status_id })) {
      this.utility.presentI18nToast({ key: `opportunities.message.info.closeOpportunity.${text}` });
    }
  }
}
