import { ChangeDetectionStrategy, Component, effect, inject } from '@angular/core';
// What belongs to the first screen takes the kit's parts by their own paths: its index brings all that any screen uses.
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { AccessTokenStore } from '../session/access-token';
import { UnsavedInputService } from '../shared/pages/unsaved-input.service';
import { LANGUAGE_TAG } from '../shared/pipes/language-tag';
import { letGo } from '../shared/ui/window-answer';
import { BackService } from './back.service';
import { DeviceSetupService } from './device-setup.service';
import { LoadingIndicatorComponent } from './loading-indicator.component';
import { LostFilesService } from './lost-files.service';
import { NewToolbarComponent } from './new-toolbar.component';
import { NoticesComponent } from './notices.component';
import { OpeningFailureComponent } from './opening-failure.component';
import { returnFocusAfterWork } from './returned-focus';
import { SideMenuComponent } from './side-menu.component';
import { StartUpService } from './start-up.service';

/** Holds every screen, and what stands over them. Toolbar and menu come with the user's data. */
@Component({
  selector: 'app-root',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IonApp,
    IonRouterOutlet,
    LoadingIndicatorComponent,
    NewToolbarComponent,
    NoticesComponent,
    OpeningFailureComponent,
    SideMenuComponent,
  ],
  template: `<ion-app>
    @if (startUp.isDatabaseOpen()) {
      @defer (on immediate) {
        <app-side-menu />
      }
    }
    <div class="ion-page" id="content">
      @if (startUp.isDatabaseOpen()) {
        @defer (on immediate) {
          <app-new-toolbar />
        } @placeholder {
          <div class="bar"></div>
        }
      }
      <!-- A swipe has left the screen before anybody can be asked. -->
      <ion-router-outlet [swipeGesture]="!unsavedInput.exists()" />
    </div>
    @if (startUp.failure(); as reason) {
      <app-opening-failure [reason]="reason" />
    }
    <app-loading-indicator />
    <app-notices [aside]="startUp.isDatabaseOpen()" />
  </ion-app>`,
  styles: `
    ion-router-outlet {
      position: relative;
      flex: 1;
    }
    .bar {
      height: calc(52px + var(--ion-safe-area-top, 0px));
      background: var(--ion-color-primary);
    }
  `,
  host: {
    '(window:beforeunload)': 'keepInput($event)',
    '(window:pagehide)': 'leaveLastWords()',
    '(document:visibilitychange)': 'putAside()',
    '(ionModalWillDismiss)': 'endInput($event)',
    // In a browser somebody else may have logged in in another tab: then this one starts anew.
    '(window:focus)': 'token.authorization()',
  },
})
export class RootComponent {
  protected readonly startUp = inject(StartUpService);
  private readonly lostFiles = inject(LostFilesService);
  protected readonly token = inject(AccessTokenStore);
  protected readonly unsavedInput = inject(UnsavedInputService);

  constructor() {
    const language = inject(LANGUAGE_TAG);
    effect(() => void (document.documentElement.lang = language()));
    returnFocusAfterWork(document);
    inject(BackService).followDevice();
    this.startUp.start();
    void inject(DeviceSetupService).run();
  }

  /** The browser asks by itself before it closes or reloads a page that objects. */
  protected keepInput(event: Event): void {
    if (this.unsavedInput.exists() && !this.lostFiles.isReloading) event.preventDefault();
  }

  /** A page that is loaded anew lives on for a moment, and its user types on. */
  protected leaveLastWords(): void {
    if (this.lostFiles.isReloading) this.unsavedInput.leaveToNextPage();
  }

  /**
   * A window that slides away still shows its buttons: a second tap on Save would save once more, and take the focus with
   * it that the opener has back.
   */
  protected endInput({ target }: Event): void {
    letGo(target as HTMLIonModalElement);
    const ignore = (event: Event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const kind of ['mousedown', 'click', 'keydown']) target!.addEventListener(kind, ignore, { capture: true });
  }

  protected putAside(): void {
    if (document.hidden) void this.unsavedInput.putAside();
  }
}
