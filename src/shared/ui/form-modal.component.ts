import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { LeaveScreenService } from '../pages/leave-screen.service';
import type { OpenForm } from '../pages/unsaved-input.service';
import { guardOwnModal } from '../pickers/guarded-modal';
import { ModalFrameComponent } from './modal-frame.component';

/** What a modal edits: an `editedCopy`, or the `recordEditor` of a new record. */
export interface ModalForm extends OpenForm {
  readonly isReadonly: () => boolean;
  save(): unknown;
  /** Empties the form. Without it there is no Clear button. */
  readonly clear?: () => void;
}

/**
 * A modal with a form: Close, Clear and Save, and its fields as content. Close, a tap outside and the way back ask before
 * they throw away what was typed. `slot="actions"` stands before Save, `slot="top"` and `slot="footer"` are those of `app-modal`.
 */
@Component({
  selector: 'app-form-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, ModalFrameComponent, TranslatePipe],
  template: `<app-modal [title]="title()" [closeText]="closeText()" (closed)="close()">
    <ng-container ngProjectAs="[slot=actions]">
      <ng-content select="[slot=actions]" />
      @if (!form().isReadonly()) {
        @if (form().clear; as clear) {
          <ion-button (click)="clear()">{{ clearText() | translate }}</ion-button>
        }
        <ion-button [strong]="true" [disabled]="form().isSaving()" (click)="form().save()">
          {{ saveText() | translate }}
        </ion-button>
      }
    </ng-container>
    <ng-content select="[slot=top]" ngProjectAs="[slot=top]" />
    <ng-content />
    <ng-content select="[slot=footer]" ngProjectAs="[slot=footer]" />
  </app-modal>`,
  styles: `
    :host {
      display: contents;
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class FormModalComponent {
  private readonly leaving = inject(LeaveScreenService);

  readonly form = input.required<ModalForm>();
  /** Translation keys. */
  readonly title = input.required<string>();
  readonly saveText = input('buttons.save');
  readonly clearText = input('buttons.clear');
  readonly closeText = input('buttons.close');
  /** The opener gets what was typed also with Close, which therefore does not ask. */
  readonly keepsInput = input(false, { transform: booleanAttribute });
  readonly closed = output<void>();

  constructor() {
    guardOwnModal(this.form);
  }

  protected async close(): Promise<void> {
    if (this.keepsInput() || (await this.leaving.mayGo([this.form()]))) this.closed.emit();
  }
}
