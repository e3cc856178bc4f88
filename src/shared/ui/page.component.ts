import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  viewChildren,
  ViewEncapsulation,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { TranslatePipe } from '@ngx-translate/core';
import { focusOnEntering } from '../pages/page-focus';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import type { StatusBadge } from './approval-tone';
import { BadgeComponent } from './badge.component';

/**
 * The sheet that a screen stands on: its title, what can be done at the end of the title row (`slot="actions"`), and the
 * content. `slot="top"` below the title stays in sight while the content scrolls, `slot="footer"` stands at the bottom.
 * With the class `title-in-sight` the title row stays there, too. What the UI kit wants fixed (a refresher, a floating
 * button) keeps its `slot="fixed"`.
 */
@Component({
  selector: 'app-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [BadgeComponent, IonContent, IonFooter, TranslatePipe],
  template: `<ion-content>
      <ng-content select="[slot=fixed]" />
      <div class="sheet">
        @if (!untitled()) {
          <header #stuck>
            <div class="name">
              @if (tab(); as tab) {
                <p class="tab">{{ tab | translate }}</p>
              }
              <h1>{{ titleText() ?? (title() | translate) }}</h1>
              @if (countText(); as count) {
                <span class="count">{{ count }}</span>
              }
              @if (badge(); as badge) {
                <app-badge [tone]="badge.tone">{{ badge.text | translate }}</app-badge>
              }
            </div>
            <div class="actions"><ng-content select="[slot=actions]" /></div>
          </header>
        }
        <div class="top" #stuck><ng-content select="[slot=top]" /></div>
        <ng-content />
      </div>
    </ion-content>
    <ion-footer><ng-content select="[slot=footer]" /></ion-footer>`,
  styles: `
    app-page {
      display: contents;

      .sheet {
        max-width: 1120px;
        margin: 0 auto;
        padding: 20px 20px 48px;
      }
      .sheet > header {
        display: flex;
        flex-wrap: wrap;
        align-items: flex-start;
        gap: 4px 12px;
        min-height: 44px;
        margin: 0 4px 8px;
      }
      /* A long name takes more lines beside the actions, or a row of its own where they leave it no room for words. */
      .sheet > header > .name {
        display: flex;
        flex: 1 1 10rem;
        flex-wrap: wrap;
        align-items: center;
        gap: 4px 12px;
        min-height: 44px;
        max-width: 100%;
      }
      /* A word breaks only where a whole row is too short for it. A name of any length leaves the content its place. */
      h1 {
        display: -webkit-box;
        overflow: hidden;
        max-width: 100%;
        margin: 0;
        font-size: 1.625rem;
        font-weight: 700;
        letter-spacing: -0.01em;
        overflow-wrap: break-word;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 4;
      }
      .tab {
        flex-basis: 100%;
        margin: 0 0 -2px;
        color: var(--muted);
        font-size: 0.78125rem;
        line-height: 1.25;
      }
      .count {
        color: var(--muted);
        font-size: 0.9375rem;
        font-variant-numeric: tabular-nums;
      }
      .sheet > header > .actions {
        display: flex;
        align-items: center;
        gap: 8px;
        min-height: 44px;
        margin-inline-start: auto;
      }
      .sheet > .top {
        position: sticky;
        /* The kit gives its fields a 2. */
        z-index: 3;
        top: 0;
        margin: 0 -4px 8px;
        padding: 4px 4px 8px;
        background: var(--ion-background-color);
      }
      ion-footer {
        background: var(--card);
        box-shadow: 0 -1px 0 var(--line);
      }
      /* Below the bars of the device. */
      ion-footer > * {
        display: block;
        box-sizing: border-box;
        max-width: 1120px;
        margin: 0 auto;
        padding-bottom: var(--ion-safe-area-bottom, 0px);
      }
      .sheet > header > .actions:empty,
      .sheet > .top:empty,
      ion-footer:empty {
        display: none;
      }
    }
    /* Edit and Save are needed at any place of a long form. */
    .title-in-sight .sheet > header {
      position: sticky;
      top: 0;
      /* The kit gives its fields a 2. */
      z-index: 3;
      margin: -8px 0 0;
      padding: 8px 4px;
      background: var(--ion-background-color);
    }
    /* The title is there already. */
    .title-in-sight .sheet > .top {
      position: static;
    }
    @media (max-width: 767px) {
      app-page {
        .sheet {
          padding: 12px 12px 40px;
        }
        h1 {
          font-size: 1.4375rem;
        }
      }
    }
  `,
  // Left on the element, the key would show as a tooltip.
  host: { '[attr.title]': 'null' },
})
export class PageComponent {
  private readonly language = inject(LANGUAGE_TAG);
  /** A translation key. */
  readonly title = input('');
  /** The title as it stands, such as the name of a record. */
  readonly titleText = input<string | null>();
  /** Which tab of the record this is, by translation key: it stands above the record's name. */
  readonly tab = input<string>();
  /** The page shows no title. */
  readonly untitled = input(false);
  readonly count = input<number | null>();
  readonly badge = input<StatusBadge | null>();

  private readonly stuck = viewChildren<ElementRef<HTMLElement>>('stuck');

  constructor() {
    focusOnEntering();
    // Whoever goes back from field to field has to see them: they are scrolled out from under what stays in sight.
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const observer = new ResizeObserver(() => {
      const heights = this.stuck()
        .filter(({ nativeElement }) => getComputedStyle(nativeElement).position === 'sticky')
        .map(({ nativeElement }) => nativeElement.offsetHeight);
      page.style.setProperty('--stuck', `${Math.max(0, ...heights)}px`);
    });
    afterRenderEffect((onCleanup) => {
      for (const { nativeElement } of this.stuck()) observer.observe(nativeElement);
      onCleanup(() => observer.disconnect());
    });
  }

  /** Nothing for 0: an empty list says in words that it is empty. */
  protected readonly countText = computed(() => (this.count() || null)?.toLocaleString(this.language()));
}
