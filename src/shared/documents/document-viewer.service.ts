import { inject, Injectable } from '@angular/core';
import { environment } from '../../core/environment';
import { UtilityService } from '../../core/utility.service';
import { DocumentWindow } from '../../platform/document-window';
import { NetworkState } from '../../platform/network-state';

/** Opens documents of the back end by their download addresses. They are not kept on the device. */
@Injectable({ providedIn: 'root' })
export class DocumentViewerService {
  private readonly network = inject(NetworkState);
  private readonly utility = inject(UtilityService);
  private readonly window = inject(DocumentWindow);

  openPdf(url: string): Promise<void> {
    return this.open(url, () => this.window.showPdf(url));
  }

  /** Texts, tables and slides: an online viewer fetches the file itself. */
  openOfficeFile(url: string): Promise<void> {
    const viewer = new URL(environment.officeViewer.url);
    viewer.searchParams.set('src', url);
    return this.open(url, () => this.window.showPage(viewer.href));
  }

  private async open(url: string, show: () => Promise<void>): Promise<void> {
    if (!this.network.online) {
      this.utility.presentI18nToast({ key: 'documents.message.error.offline', color: 'danger' });
      return;
    }
    try {
      await show();
      this.utility.endNotices([url]);
    } catch (error) {
      await this.utility.handleError(error, 'document-viewer', 'documents.message.error.notOpened', url);
    }
  }
}
