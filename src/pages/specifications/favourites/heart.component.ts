/*
 * A heart button with two roles, chosen by whether it has an item. With one, it shows and toggles
 * the mark of that item; without one, it shows and flips the onlyThese switch of the shared
 * Favourites. It holds no state itself, so several hearts on the same Favourites stay in step.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { heart, heartOutline } from 'ionicons/icons';
import type { Favourites, Item } from './favourites';

/** Marks an item as a favourite. Without one it narrows the list down to the favourites. */
@Component({
  selector: 'app-heart',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `<ion-button
    fill="clear"
    [attr.aria-pressed]="on()"
    [attr.aria-label]="
      ((item() ? 'sections.favourite' : 'sections.onlyFavourites') | translate) + ' ' + (item()?.name ?? '')
    "
    (click)="tap()"
  >
    <ion-icon slot="icon-only" aria-hidden="true" [icon]="on() ? full : empty" />
  </ion-button>`,
  styles: `
    ion-button {
      --padding-start: 0;
      --padding-end: 0;
      width: 44px;
    }
    ion-icon {
      color: var(--muted);
    }
    [aria-pressed='true'] ion-icon {
      color: var(--bad);
    }
  `,
})
export class HeartComponent {
  readonly favourites = input.required<Favourites>();
  readonly item = input<Item>();

  protected readonly full = heart;
  protected readonly empty = heartOutline;
  /**
   * Drives the icon as well as aria-pressed, on which the colour depends.
   */
  protected readonly on = computed(() => {
    const item = this.item();
    return item ? this.favourites().has(item) : this.favourites().onlyThese();
  });

  protected tap(): void {
    const { onlyThese, toggle } = this.favourites();
    const item = this.item();
    // The mark is not flipped here: the heart changes once Favourites has stored the toggle and
    // reloaded its marks. The switch, in contrast, changes at once.
    if (item) toggle.start(item);
    else onlyThese.update((only) => !only);
  }
}
