import { inject, Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { saveAs } from './browser-download';
import { Launcher } from './launcher';

export interface MailAttachment {
  name: string;
  base64: string;
  type: string;
}

export interface MailMessage {
  subject: string;
  body: string;
  to?: string[];
  attachments: MailAttachment[];
}

interface Composer {
  hasAccount(): Promise<{ hasAccount: boolean }>;
  open(options: {
    subject: string;
    body: string;
    to?: string[];
    attachments: { type: 'base64'; path: string; name: string }[];
  }): Promise<void>;
}

/** Opens the device's mail program with a message that the user sends or drops. */
@Injectable({ providedIn: 'root' })
export class Mail {
  private readonly composer = registerPlugin<Composer>('EmailComposer');
  private readonly launcher = inject(Launcher);
  private readonly native = Capacitor.isNativePlatform();

  /**
   * Whether the user can send files from here. An iPhone hands them to its own mail program alone, which needs an account;
   * without one it would end the app.
   */
  async takesFiles(): Promise<boolean> {
    return !this.native || (await this.composer.hasAccount()).hasAccount;
  }

  async compose({ subject, body, to = [], attachments }: MailMessage): Promise<void> {
    const takesFiles = await this.takesFiles();
    if (attachments.length && !takesFiles) throw new Error('No mail program takes files from this app');
    if (this.native && takesFiles) {
      const files = attachments.map(({ base64, name }) => ({
        type: 'base64' as const,
        path: base64,
        // Android keeps it in a file of this name meanwhile, and leaves out what it cannot write.
        name: name.replace(/[/\\]/g, '-'),
      }));
      return this.composer.open({ subject, body, to, attachments: files });
    }
    // A browser cannot attach files: it saves them, and the user adds them.
    for (const { name, base64, type } of attachments) saveAs(`data:${type};base64,${base64}`, name);
    await this.launcher.mail(to, subject, body);
  }
}
