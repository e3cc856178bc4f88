import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslationService } from '../../core/translation.service';
import { ConfirmDialogComponent, type Answer, type Confirmation, type DialogText } from './confirm-dialog.component';
import { answerOf } from './window-answer';

export interface QuestionOptions {
  /** What is confirmed deletes something. */
  destructive?: boolean;
  /** Parameters of the texts. */
  parameters?: object;
  /** In place of the text of the group. */
  message?: DialogText;
  /** Below the message, in place of the text of the group. */
  additionalMessage?: DialogText;
}

export interface TextQuestionOptions extends QuestionOptions {
  /** A translation key: what is asked for. */
  label: string;
  /** More than one line, and how many are seen. */
  rows?: number;
  /** Without a text there is nothing to confirm. */
  required?: boolean;
  /** The uuid of what a long text is about: it comes back when the system has ended the app. */
  keptFor?: string;
}

/** How a dialog ends with its first button. */
const NO = 'no';

/** Asks before something that cannot be taken back. */
@Injectable({ providedIn: 'root' })
export class ConfirmService {
  private readonly modals = inject(ModalController);
  private readonly translation = inject(TranslationService);

  /**
   * Asks with the texts of a group: `title`, `message`, `additionalMessage`, and below `buttons` either `no` and `yes`
   * or `cancel` and `ok`. Texts that the group lacks are left out, its buttons are then "Cancel" and "Ok".
   */
  async askFor(key: string, options: QuestionOptions = {}): Promise<boolean> {
    return this.ask(await this.question(key, options));
  }

  /** True only when the user said yes; Escape, the back button and a tap outside say no. */
  async ask(question: Confirmation): Promise<boolean> {
    return !!(await this.open(question)).answer;
  }

  /** Both buttons lead on: true and false are the user's answer. Nothing when he went back without one. */
  async askEither(key: string, options: QuestionOptions = {}): Promise<boolean | undefined> {
    const { answer, role } = await this.open(await this.question(key, options));
    return answer ? true : role === NO ? false : undefined;
  }

  /** Asks for a text, with the texts of a group. Gives what was typed, or nothing when the user did not confirm. */
  async askText(key: string, options: TextQuestionOptions): Promise<string | undefined> {
    const { rows, required, keptFor } = options;
    const label = await this.translation.translate(options.label, options.parameters);
    const question = {
      ...(await this.question(key, options)),
      input: { label, rows, required, keptFor: keptFor && `${key} ${keptFor}` },
    };
    return (await this.open(question)).answer?.text;
  }

  private async open(question: Confirmation): Promise<{ answer?: Answer; role?: string }> {
    let isTyped = false;
    const modal = await this.modals.create({
      component: ConfirmDialogComponent,
      componentProps: {
        question,
        answered: (answer?: Answer) => void modal.dismiss(answer, answer ? undefined : NO),
        typed: (text: string) => (isTyped = !!text),
      },
      cssClass: 'dialog',
      // A slip must not throw away what was typed: the buttons do.
      canDismiss: async (_, role) => !isTyped || role !== 'backdrop',
      htmlAttributes: { role: 'alertdialog', 'aria-label': question.title },
    });
    const { data: answer, role } = await answerOf<Answer | undefined>(modal, () =>
      modal.querySelector<HTMLElement & { setFocus(): Promise<void> }>('ion-input, ion-textarea')?.setFocus(),
    );
    return { answer, role };
  }

  private async question(key: string, options: QuestionOptions): Promise<Confirmation> {
    const { parameters, message, additionalMessage, destructive } = options;
    const text = async (names: string[], otherwise = '') => {
      const known = names.map((name) => `${key}.${name}`).find((name) => this.translation.has(name)) ?? otherwise;
      return known && this.translation.translate(known, parameters);
    };
    return {
      title: await this.translation.translate(`${key}.title`, parameters),
      message: message ?? (await text(['message'])),
      additionalMessage: additionalMessage ?? (await text(['additionalMessage'])),
      buttons: {
        no: await text(['buttons.no', 'buttons.cancel'], 'buttons.cancel'),
        yes: await text(['buttons.yes', 'buttons.ok'], 'buttons.ok'),
      },
      destructive,
    };
  }
}
