import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * What every modal has around its content. `slot="actions"` stands at the end of the header, `slot="top"` below it,
 * where a search stays while the list scrolls, and `slot="footer"` at the bottom. With the attribute `wide` it takes the
 * whole window on a tablet too: for long lists in which there is much to fill in.
 */
@Component({
  selector: 'app-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  template: `<ion-header class="brand">
      <ion-toolbar>
        <ion-buttons slot="start">
          @if (closeText(); as text) {
            <ion-button (click)="closed.emit()">{{ text | translate }}</ion-button>
          }
        </ion-buttons>
        <ion-title
          ><span>{{ title() | translate }}</span></ion-title
        >
        <ion-buttons slot="end"><ng-content select="[slot=actions]" /></ion-buttons>
      </ion-toolbar>
    </ion-header>
    <div class="top"><ng-content select="[slot=top]" /></div>
    <ion-content>
      <div class="content"><ng-content /></div>
    </ion-content>
    <footer><ng-content select="[slot=footer]" /></footer>`,
  styles: `
    :host {
      display: contents;
    }
    /* The buttons on both sides take the same room, which leaves the title the middle. */
    ion-toolbar::part(content) {
      flex: 0 1 auto;
    }
    ion-buttons {
      flex: 1 0 0;
      min-width: max-content;
    }
    ion-buttons[slot='end'] {
      justify-content: flex-end;
    }
    /* Between the buttons, whose words are longer in some languages than the kit expects, and on two lines if need be. */
    ion-title {
      position: static;
      height: auto;
      padding: 4px 8px;
    }
    ion-title span {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.2;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    /* About as wide as what closes the modal: a long title takes what the sides leave. */
    ion-buttons[slot='end']:empty {
      min-width: 76px;
    }
    .content {
      padding: 16px;
    }
    .top {
      padding: 16px calc(16px + var(--ion-safe-area-right)) 0 calc(16px + var(--ion-safe-area-left));
    }
    .top:not(:empty) + ion-content .content {
      padding-top: 2px;
    }
    /* The one of the UI kit hides what has a slot of this name from the beginning. */
    footer {
      position: relative;
      padding: 10px calc(16px + var(--ion-safe-area-right)) calc(10px + var(--ion-safe-area-bottom, 0px))
        calc(16px + var(--ion-safe-area-left));
      background: var(--card);
      box-shadow: 0 -1px 0 var(--line);
    }
    .top:empty,
    footer:empty {
      display: none;
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class ModalFrameComponent {
  /** A translation key or a text. */
  readonly title = input.required<string>();
  /** A translation key, for a modal in which "Close" could mean something else. Empty, nothing closes it. */
  readonly closeText = input('buttons.close');
  readonly closed = output<void>();

  constructor() {
    const frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Screen readers name a window by itself, not by what stands in its header.
    afterRenderEffect(() => {
      this.title();
      const window = frame.closest('ion-modal')?.shadowRoot?.querySelector('[role="dialog"]');
      window?.setAttribute('aria-label', frame.querySelector('ion-title')?.textContent?.trim() ?? '');
    });
  }
}
