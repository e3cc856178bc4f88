import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { saveAs } from './browser-download';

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

  async compose({ subject, body, to, attachments }: MailMessage): Promise<void> {
    if (Capacitor.isNativePlatform()) {
      const files = attachments.map(({ base64, name }) => ({ type: 'base64' as const, path: base64, name }));
      await this.composer.open({ subject, body, to, attachments: files });
      return;
    }
    // A browser cannot attach files: it saves them, and the user adds them.
    for (const { name, base64, type } of attachments) saveAs(`data:${type};base64,${base64}`, name);
    const fields = `subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
    window.open(`mailto:${(to ?? []).map(encodeURIComponent).join(',').replaceAll('%40', '@')}?${fields}`, '_self');
  }
}
