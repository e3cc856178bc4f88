/*
 * Shows the schemes of the drawn surfaces and turns the user's choices into edits. A tap opens a
 * choice, and what is chosen goes to SchemeEdits as a pending year, count or mark. The rows read
 * their text back from there, so they show a change before it is saved. This class stores nothing
 * in the database itself; a stored toggle decides whether the alternative schemes appear as well.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { createOutline } from 'ionicons/icons';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { CardComponent } from '../../../shared/ui/card.component';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';
import { focusFields } from '../../../shared/ui/focus';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { storedChoice } from '../../../shared/ui/stored-choice';
import { drawnSurfaces } from '../drawn-surfaces';
import { OpenSpecification } from '../open-specification';
import { SchemeEdits, SCHEMES, type SchemeName } from './scheme-edits';
import { SchemeRowComponent } from './scheme-row.component';

/**
 * The first year is not counted: with 30, a scheme from 2024 reaches to 2054.
 */
const MOST_YEARS = 30;
/**
 * `value` is what is written into the scheme, and the styles of the row component pick their
 * colours by the same strings. A new mark needs a colour there, too.
 */
const MARKS = [
  { value: '', text: 'maintenanceScheme.marks.none' },
  { value: 'A', text: 'maintenanceScheme.marks.apply' },
  { value: 'C', text: 'maintenanceScheme.marks.check' },
  { value: 'H', text: 'maintenanceScheme.marks.repaint' },
  { value: 'I/M', text: 'I/M' },
];

/**
 * Includes both ends: 2024 to 2028 gives five options. If `last` lies before `first`, the list is
 * empty or, one year apart, has no entry either.
 */
const rising = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, place) => ({ value: first + place, text: String(first + place) }));

/** What is due on each surface in the coming years. */
@Component({
  selector: 'page-maintenance-scheme',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FieldComponent,
    FieldsComponent,
    IonButton,
    IonIcon,
    IonToggle,
    ListStateComponent,
    PageComponent,
    SchemeRowComponent,
    TranslatePipe,
  ],
  templateUrl: './maintenance-scheme.page.html',
  styleUrl: './maintenance-scheme.page.scss',
})
export class MaintenanceSchemePage {
  private readonly choices = inject(ChoiceService);
  protected readonly focusFields = focusFields();
  protected readonly open = inject(OpenSpecification);
  private readonly texts = inject(TranslateService);

  protected readonly editIcon = createOutline;
  /**
   * Created in a field initializer because SchemeEdits calls `inject()` itself and needs the
   * injection context of this component. It also ends its watch for unsaved input with it.
   */
  protected readonly edits = new SchemeEdits();
  protected readonly showsAlternative = storedChoice('maintenanceSchemePage.showAlternativeState', false);
  /**
   * The ordinary scheme has to stay first in SCHEMES, as the slice keeps that one alone.
   */
  protected readonly schemes = computed(() => (this.showsAlternative() ? SCHEMES : SCHEMES.slice(0, 1)));
  /**
   * Gets undefined until the toggle has its stored state, so no rows are built for a state that
   * may still change.
   */
  protected readonly parts = drawnSurfaces(() =>
    this.showsAlternative.isRestored() ? this.edits.stored.value() : undefined,
  );
  /** What was changed before the office got the specification can be saved no more: the button tells why. */
  protected readonly hasButton = computed(() => !this.open.isContentLocked() || this.edits.isChanged());

  /** Nothing for the alternative where the surface has none any more: its row keeps the old scheme. */
  protected scheme(surface: SpecificationSurface, name: SchemeName): string | null {
    const isLeft = name === 'alternative_maintenance_years' && !surface.alternative_painting_system_id;
    // The text with the pending edits, not the one stored on the surface.
    return isLeft ? null : this.edits.scheme(surface, name);
  }

  protected async chooseStart(): Promise<void> {
    const { first, last } = this.edits.startYears();
    const start = await this.choose('startYear', rising(first, last), this.edits.years().start);
    // A dismissed choice gives undefined and changes nothing. Only `start` is passed, so a count
    // chosen earlier stays.
    if (start) this.edits.setYears({ start });
  }

  protected async chooseCount(): Promise<void> {
    const count = await this.choose('maintenanceYears', rising(1, MOST_YEARS), this.edits.years().count);
    // Testing for a truthy number is enough, as the options begin at 1.
    if (count) this.edits.setYears({ count });
  }

  protected async chooseMark(surface: SpecificationSurface, name: SchemeName, place: number): Promise<void> {
    // Counted from the first year shown, with a pending change: if the start was just moved to
    // 2026, place 2 is 2028.
    const year = this.edits.years().start + place;
    // Translated here because the title, made of a surface's name and a year, is no translation
    // key and the choice is opened as plain.
    const marks = MARKS.map(({ value, text }) => ({ value, text: this.texts.instant(text) as string }));
    const chosen = await this.choices.choose(marks, { title: `${surface.name ?? ''} ${year}`, plain: true });
    // Tests the list and not the mark in it: the empty text is a valid choice that removes a mark.
    if (chosen) this.edits.mark(surface, name, place, chosen[0] as string);
  }

  /**
   * Opens with the present number selected and returns the one chosen, or undefined if there is
   * none.
   */
  private async choose(title: string, years: { value: number; text: string }[], year: number) {
    const chosen = await this.choices.choose(years, { title: `maintenanceScheme.${title}`, selection: [year] });
    return chosen?.[0] as number | undefined;
  }
}
