/*
 * Shows a campaign as a card that folds open to its documents, and opens the one that is tapped.
 * The documents come ready with the campaign; the address is asked for at the tap, and the title
 * decides which of two viewers gets it. A campaign without documents shows no count.
 */
import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { documentTextOutline } from 'ionicons/icons';
import type { Attachment } from '../../../../database/entities/system/attachment';
import { DocumentViewerService } from '../../../../shared/documents/document-viewer.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { AttachmentService } from '../../../../sync/attachments/attachment.service';
import type { CampaignWithDocuments } from './account-campaigns.service';

/**
 * Matches the end of a title in any case, with or without the final x: "Prices.XLSX" and
 * "plan.doc" match, "plan.doc.pdf" does not. Without the `g` flag, `test` keeps no position
 * between calls, so the constant can be shared.
 */
const OFFICE_FILE = /\.(docx?|xlsx?|pptx?)$/i;

/** A campaign with the documents to show at a visit. */
@Component({
  selector: 'app-campaign-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonIcon, RowComponent, RowsComponent],
  template: `@let documents = campaign().documents;
    <app-card [title]="campaign().campaign_name" [count]="documents.length || undefined" [(open)]="open">
      <app-rows>
        @for (document of documents; track document.uuid) {
          <app-row (tapped)="show(document)">
            <div class="task">
              <span>
                <strong>{{ document.title }}</strong>
                <small>{{ campaign().campaign_description }}</small>
              </span>
              <ion-icon [icon]="icon" aria-hidden="true" />
            </div>
          </app-row>
        }
      </app-rows>
    </app-card>`,
  styleUrl: './task-card.scss',
})
export class CampaignCardComponent {
  private readonly attachments = inject(AttachmentService);
  private readonly viewer = inject(DocumentViewerService);

  readonly campaign = input.required<CampaignWithDocuments>();
  /**
   * Starts closed, and follows the card through the two-way binding.
   */
  protected readonly open = signal<boolean | undefined>(false);
  protected readonly icon = documentTextOutline;

  protected show(document: Attachment): Promise<void> {
    const url = this.attachments.getURLForDownload(document);
    // The choice rests on the title alone, not on the content: whatever does not end like an
    // office file, a missing title included, goes to the PDF viewer.
    return OFFICE_FILE.test(document.title ?? '') ? this.viewer.openOfficeFile(url) : this.viewer.openPdf(url);
  }
}
