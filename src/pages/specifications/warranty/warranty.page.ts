import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { LANGUAGE_TAG } from '../../../shared/pipes/language-tag';
import { numberText } from '../../../shared/pipes/number-text';
import { CardComponent } from '../../../shared/ui/card.component';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { drawnSurfaces } from '../drawn-surfaces';
import { OpenSpecification } from '../open-specification';
import { SurfaceWarranties } from './surface-warranties';

const LONGEST = 10;

/** The warranty of each surface, by building part. */
@Component({
  selector: 'page-warranty',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonToggle, ListStateComponent, PageComponent, RowComponent, RowsComponent, TranslatePipe],
  templateUrl: './warranty.page.html',
  styleUrl: './warranty.page.scss',
})
export class WarrantyPage {
  private readonly choices = inject(ChoiceService);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);

  protected readonly open = inject(OpenSpecification);
  protected readonly warranties = new SurfaceWarranties();
  protected readonly parts = drawnSurfaces(() => this.warranties.stored.value()?.parts);
  protected readonly state = computed(() => {
    const { value, state } = this.warranties.stored;
    if (value() === null) return 'loading';
    return value() ? 'empty' : state();
  });

  protected text(years: number): string {
    if (!years) return this.texts.instant('warranty.noWarranty') as string;
    return numberText(years, this.language(), { style: 'unit', unit: 'year', unitDisplay: 'long' });
  }

  protected async choose(surface: SpecificationSurface): Promise<void> {
    const lengths = Array.from({ length: LONGEST + 1 }, (_, years) => ({ value: years, text: this.text(years) }));
    const selection = [this.warranties.years(surface)];
    const chosen = await this.choices.choose(lengths, { title: 'specifications.tabs.warranty', selection });
    if (chosen) await this.warranties.set(surface, chosen[0] as number);
  }
}
