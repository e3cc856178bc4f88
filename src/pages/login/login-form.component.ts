import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { eyeOffOutline, eyeOutline, keyOutline, personOutline } from 'ionicons/icons';
import { NextPage } from '../../platform/next-page';
import type { Credentials } from '../../session/auth.service';
import { UnsavedInputService } from '../../shared/pages/unsaved-input.service';

const MIN_USERNAME = 2;
const MIN_PASSWORD = 6;
const TYPED_NAME = 'login.username';

@Component({
  selector: 'app-login-form',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, TranslatePipe],
  templateUrl: './login-form.component.html',
  styleUrl: './login-form.component.scss',
})
export class LoginFormComponent {
  private readonly nextPage = inject(NextPage);

  readonly busy = input(false);
  readonly login = output<Credentials>();
  readonly loginAzure = output<void>();

  protected readonly icons = { eyeOffOutline, eyeOutline, keyOutline, personOutline };
  protected readonly typedName = signal(this.nextPage.take<string>(TYPED_NAME) ?? '');
  /** The keyboards of phones put a space behind each word that they suggest. */
  private readonly username = computed(() => this.typedName().trim());
  protected readonly password = signal('');
  protected readonly passwordShown = signal(false);
  protected readonly valid = computed(
    () => this.username().length >= MIN_USERNAME && this.password().length >= MIN_PASSWORD,
  );

  constructor() {
    const leave = () => this.nextPage.leave(TYPED_NAME, this.typedName());
    inject(UnsavedInputService).whenPageIsLost(leave, inject(DestroyRef));
  }

  protected submit(event: Event): void {
    event.preventDefault();
    if (!this.valid() || this.busy()) return;
    this.login.emit({ username: this.username(), password: this.password() });
  }
}
