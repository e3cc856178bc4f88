import { ChangeDetectionStrategy, Component, ElementRef, inject, signal, ViewEncapsulation } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { LoggerService, type LogMessage } from '../../core/logger.service';
import { CardComponent } from '../../shared/ui/card.component';
import { PageComponent } from '../../shared/ui/page.component';

const SCROLL_TIME = 300;

@Component({
  selector: 'page-log',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [CardComponent, IonButton, PageComponent, TranslatePipe],
  template: `<app-page class="title-in-sight" title="log.label">
    <ng-container slot="actions">
      <ion-button size="small" fill="clear" (click)="entries.set([])">{{ 'buttons.clear' | translate }}</ion-button>
      <ion-button size="small" fill="clear" (click)="scrollToTop()">{{ 'buttons.top' | translate }}</ion-button>
      <ion-button size="small" fill="clear" (click)="scrollToBottom()">{{ 'buttons.bottom' | translate }}</ion-button>
    </ng-container>
    <app-card title="log.header">
      @for (entry of entries(); track entry) {
        <button
          type="button"
          [class]="entry.levelName"
          [attr.aria-expanded]="!entry.isCollapsed"
          (click)="entry.isCollapsed = !entry.isCollapsed"
        >
          {{ entry.info }}
          @if (!entry.isCollapsed) {
            <code>{{ entry.paramInfo }}</code>
          }
        </button>
      }
    </app-card>
  </app-page>`,
  styleUrl: './log.page.scss',
})
export class LogPage implements ViewWillEnter {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly logger = inject(LoggerService);
  protected readonly entries = signal<LogMessage[]>([]);

  ionViewWillEnter(): void {
    this.entries.set([...this.logger.getLogger()]);
  }

  protected scrollToTop(): void {
    void this.host.querySelector('ion-content')?.scrollToTop(SCROLL_TIME);
  }

  protected scrollToBottom(): void {
    void this.host.querySelector('ion-content')?.scrollToBottom(SCROLL_TIME);
  }
}
