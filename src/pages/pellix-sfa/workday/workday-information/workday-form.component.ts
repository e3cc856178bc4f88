/*
 * Asks for the mileage at the start or the end of a working day, or shows a day that has been
 * ended. The latest stored record decides which of the three steps applies, and the step selects
 * the cards and the required fields. Saving reads that record once more, writes the start or the
 * end, sends it and reloads, so that the next step follows by itself. As soon as the latest record
 * is one of today, begun is emitted. Typed values belong to a step and are emptied when it
 * changes.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import type { WorkdayInformation } from '../../../../database/entities/visits/workday-information';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { WorkdayInformationService } from '../../../../services/visits/workday-information.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard, RecordField } from '../../../../shared/pages/record-field';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { entryAfter, mileageProblem, needsComments, type WorkdayEntry } from './workday-entry';

/**
 * The mileage stays text until it is saved, so that an empty field can be told from 0 and wrong
 * characters can be reported.
 */
interface Typed {
  mileage: string;
  comments: string;
}

const START = 'workdayInformation.startOfDay.';
const END = 'workdayInformation.endOfDay.';

/** Begins or ends a working day, whatever comes next, and shows the one that is over. */
@Component({
  selector: 'app-workday-form',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, ListStateComponent, RecordCardsComponent, TranslatePipe],
  template: `@if (entry(); as entry) {
      <app-record-cards [editor]="form" [cards]="cards[entry.step]" />
      @if (entry.step !== 'view') {
        <ion-button expand="block" [disabled]="form.isSaving()" (click)="form.save()">
          {{ 'workdayInformation.confirm' | translate }}
        </ion-button>
      }
    } @else {
      <app-list-state [state]="latest.state()" (retry)="latest.reload()" />
    }`,
  host: { '(keydown.enter)': 'saveFrom($event)', '(focusin)': 'look()' },
})
export class WorkdayFormComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly workdays = inject(WorkdayInformationService);

  /** The working day of today has been entered. */
  readonly begun = output<void>();

  protected readonly latest = liveRead({
    read: () => this.workdays.latestHere(),
    tables: ['workday_information'],
  });
  /**
   * Undefined means that nothing has been read, and the template shows the list state. Null is a
   * result: there is no working day yet, which leads to the step "start".
   */
  protected readonly entry = computed(() => {
    const latest = this.latest.value();
    return latest === undefined ? undefined : this.entryAfter(latest);
  });
  /** As text, so that what is typed stays when the record only changes because it was sent. */
  private readonly step = computed(() => nameOf(this.entry()));
  /**
   * The time is taken when the step changes and then stands still, since step() is the only signal
   * it depends on. It is what the cards show; save takes a time of its own.
   */
  private readonly opened = computed(() => {
    this.step();
    return minutes(DateTimeHelper.localSqlDateTimeString());
  });

  protected readonly form = editedCopy<Typed>({
    values: () => {
      // Read only for the dependency: another step begins with empty fields, so the mileage of a
      // start is not offered again as that of the end.
      this.step();
      return { mileage: '', comments: '' };
    },
    // Step and date together, so that what was typed for one day is not taken for another.
    keptFor: () => `${this.step()} ${this.opened().slice(0, 10)}`,
    readonly: () => this.entry()?.step === 'view',
    // After a start at 500, typing 480 at the end makes the comments required too; 500 or more
    // needs only the mileage. At the start of a day comments are optional.
    required: ({ mileage }) => {
      const entry = this.entry();
      return entry && needsComments(entry, mileage) ? ['mileage', 'comments'] : ['mileage'];
    },
    incomplete: null,
    save: (typed) => this.save(typed),
  });

  private readonly previous: RecordField<Typed> = {
    label: 'workdayInformation.previousMileage',
    name: 'mileage',
    locked: true,
    // Would read "null" or "undefined" without a value, but shown hides the field then, and for 0
    // as well.
    text: () => String(this.entry()?.previous),
    shown: () => !!this.entry()?.previous,
  };
  private readonly comments: RecordField<Typed> = {
    label: 'workdayInformation.comments',
    name: 'comments',
    kind: 'long',
    // Stays quiet while the user is still typing: the message needs a refused save and comments
    // among the missing fields.
    problem: () =>
      this.form.refusals() && this.form.missingFields().includes('comments')
        ? 'workdayInformation.commentsProblem'
        : null,
  };
  /**
   * The keys are the steps, by which the template picks its cards. Fields of a class are set in
   * their order, so previous and comments have to be declared above this one.
   */
  protected readonly cards: Record<WorkdayEntry['step'], RecordCard<Typed>[]> = {
    start: [
      {
        title: `${START}title`,
        fields: [this.told(`${START}date`, () => this.opened()), this.mileage(START), this.previous, this.comments],
      },
    ],
    end: [
      {
        title: `${END}title`,
        fields: [
          this.told(`${START}date`, ({ start_datetime }) => minutes(start_datetime)),
          this.told(`${END}date`, () => this.opened()),
          this.mileage(END),
          this.previous,
          this.comments,
        ],
      },
    ],
    view: [
      {
        title: `${START}title`,
        fields: [
          this.told(`${START}date`, ({ start_datetime }) => minutes(start_datetime)),
          this.told(`${START}mileage`, ({ start_mileage }) => start_mileage),
          this.told(`${START}comments`, ({ start_notes }) => start_notes),
        ],
      },
      {
        title: `${END}title`,
        fields: [
          this.told(`${END}date`, ({ end_datetime }) => minutes(end_datetime)),
          this.told(`${END}mileage`, ({ end_mileage }) => end_mileage),
          this.told(`${END}comments`, ({ end_notes }) => end_notes),
        ],
      },
    ],
  };

  constructor() {
    // Looks once when the form is built; after that, each focus inside it looks again.
    this.look();
    // Saving does not emit by itself: its reload brings a record of today, and that leads here. A
    // day of today that is already over counts as well, and a later change of the record can emit
    // again.
    effect(() => {
      const latest = this.latest.value();
      if (latest && this.workdays.isFromToday(latest)) this.begun.emit();
    });
  }

  /** What another device has begun or ended comes while the user reads or types, so that saving need not wait for it. */
  protected look(): void {
    // The user may have logged out meanwhile.
    this.workdays.getLastWorkdayInformation().catch(() => undefined);
  }

  /** Enter after the mileage saves: on most days there is nothing else to say. */
  protected saveFrom({ target }: Event): void {
    // Enter elsewhere is left alone, as on the button, whose own click already saves.
    if ((target as Element).closest('ion-input')) void this.form.save();
  }

  /**
   * Makes a locked field that shows a value of the working day. The type wants the name of a typed
   * value, so all of these carry "mileage", whatever they show.
   */
  private told(
    label: string,
    text: (day: Partial<WorkdayInformation>) => string | number | null | undefined,
  ): RecordField<Typed> {
    // At the start there is no day, so an empty object stands in and the text becomes empty. A
    // mileage of 0 is still shown as "0", because ?? replaces only null and undefined.
    return { label, name: 'mileage', locked: true, text: () => String(text(this.entry()?.day ?? {}) ?? '') };
  }

  /**
   * Start and end share the typed value and differ in their label alone.
   */
  private mileage(group: string): RecordField<Typed> {
    return {
      label: `${group}mileage`,
      name: 'mileage',
      kind: 'digits',
      problem: ({ mileage }) => mileageProblem(mileage),
    };
  }

  /**
   * The call inside goes to the imported function and not to this method, which would need "this".
   * A missing record is never asked for its date.
   */
  private entryAfter(latest: WorkdayInformation | null): WorkdayEntry {
    return entryAfter(latest, !!latest && this.workdays.isFromToday(latest));
  }

  private async save({ mileage, comments }: Typed): Promise<void> {
    // The same check as in the field, so a mileage reported there as wrong is not stored.
    if (mileageProblem(mileage)) return;
    // Read afresh instead of taken from entry(), as the record may have changed since the form was
    // drawn.
    const entry = this.entryAfter(await this.workdays.latestHere());
    // Another device, or a second tap, was faster: what is asked for now is something else.
    if (nameOf(entry) !== this.step()) return this.latest.reload();
    const question = 'workdayInformation.dialog.saveEndOfDay';
    // A mileage lower than at the start has to be confirmed; if the user declines, nothing is
    // stored and the typed values remain.
    if (needsComments(entry, mileage) && !(await this.confirm.askFor(question))) return;
    // Taken after the question, so the stored time is that of the confirmed save and can be later
    // than the one on the card.
    const now = DateTimeHelper.localSqlDateTimeString();
    // The end is written to the record that began the day, by its uuid. A start has no uuid to
    // give and learns it from the result. The step "end" always comes with its day, which is why
    // entry.day is taken as present.
    const { uuid, table } = await this.workdays.upsertLocalP(
      entry.step === 'end'
        ? { uuid: entry.day!.uuid, end_datetime: now, end_mileage: Number(mileage), end_notes: comments }
        : { start_datetime: now, start_mileage: Number(mileage), start_notes: comments },
    );
    // The record is stored before it is sent, and the reload comes last to move the form on to its
    // next step.
    await this.savedRecords.send({ table, uuid }, 'at once');
    await this.latest.reload();
  }
}

/**
 * Gives "end" and the uuid for a day to be ended, only "start" and a space for a new one, and an
 * empty text while nothing has been read. Two entries with the same text ask the user for the same
 * thing.
 */
const nameOf = (entry?: WorkdayEntry) => (entry ? `${entry.step} ${entry.day?.uuid ?? ''}` : '');
/**
 * Cuts the seconds: of "2024-05-13 08:15:30" the first 16 characters remain, "2024-05-13 08:15". A
 * missing time becomes an empty text.
 */
const minutes = (time: string | null | undefined) => time?.slice(0, 16) ?? '';
