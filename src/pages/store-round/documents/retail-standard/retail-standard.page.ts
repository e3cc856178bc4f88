import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { documentTextOutline } from 'ionicons/icons';
import type { Document } from '../../../../database/entities/documents/document';
import { NOT_DELETED, type WhereQuery } from '../../../../database/where-query';
import { DocumentFoldersService } from '../../../../services/documents/document-folders.service';
import { DocumentsService } from '../../../../services/documents/documents.service';
import { DocumentViewerService } from '../../../../shared/documents/document-viewer.service';
import { emptyText } from '../../../../shared/lists/empty-text';
import { liveRead } from '../../../../shared/lists/live-read';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { FilterByPropertiesPipe } from '../../../../shared/pipes/filter-by-properties.pipe';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { type Column, RowsComponent } from '../../../../shared/ui/rows.component';
import { SearchFieldComponent } from '../../../../shared/ui/search-field.component';
import { singleAction } from '../../../../shared/ui/single-action';

/** How stores should look: documents in folders, which the back end keeps. */
@Component({
  selector: 'app-retail-standard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DateFormatPipe,
    FilterByPropertiesPipe,
    IonIcon,
    SearchFieldComponent,
    ListStateComponent,
    PageComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-page title="retailStandard.label">
    <app-search-field (typed)="term.set($event)" />
    @for (folder of folders.value(); track folder.uuid) {
      @let found = folder.documents | filterByProperties: term() : ['name'];
      <app-card
        [title]="folder.name ?? ''"
        [count]="found.length"
        [open]="opened().has(folder.uuid)"
        (openChange)="toggle(folder.uuid)"
      >
        @if (folder.documents.length) {
          <app-rows [columns]="columns">
            @for (document of found; track document.uuid) {
              <app-row [disabled]="opening.running()" (tapped)="opening.start(document)">
                <strong><ion-icon [icon]="icon" aria-hidden="true" /> {{ document.name }}</strong>
                <span end>{{ document.updated_at | dateFormat: 'MM-DD HH:mm' }}</span>
              </app-row>
            }
          </app-rows>
        } @else {
          <p>{{ 'retailStandard.noStandards' | translate }}</p>
        }
      </app-card>
    }
    <app-list-state
      [state]="folders.state()"
      [text]="folders.state() === 'empty' ? emptyText() : ''"
      (retry)="folders.reload()"
    />
  </app-page>`,
  styles: `
    ion-icon {
      color: var(--link);
      font-size: 1.25rem;
      vertical-align: -4px;
    }
    p {
      margin: 0;
      color: var(--muted);
    }
  `,
})
export class RetailStandardPage {
  private readonly documents = inject(DocumentsService);
  private readonly documentFolders = inject(DocumentFoldersService);
  private readonly viewer = inject(DocumentViewerService);

  protected readonly icon = documentTextOutline;
  /** A document, and when it was changed. */
  protected readonly columns: Column[] = [
    { label: '', width: 5 },
    { label: '', width: 1, line: 'whole' },
  ];
  protected readonly term = signal('');
  /** Uuids of folders. */
  protected readonly opened = signal<ReadonlySet<string>>(new Set());
  protected readonly folders = liveRead({ read: () => this.read(), tables: ['document_folders', 'documents'] });
  protected readonly emptyText = emptyText(() => 'retailStandard.noStandards');
  protected readonly opening = singleAction((document: Document) => {
    const url = this.documents.fileUrl(document);
    return document.mime === 'application/pdf' ? this.viewer.openPdf(url) : this.viewer.openOfficeFile(url);
  }, 'retail-standard');

  protected toggle(folder: string): void {
    this.opened.update((before) => {
      const after = new Set(before);
      if (!after.delete(folder)) after.add(folder);
      return after;
    });
  }

  private async read() {
    const query: WhereQuery = { condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'id' } };
    const [folders, documents] = await Promise.all([
      this.documentFolders.findLocalWhereP(query),
      this.documents.findLocalWhereP(query),
    ]);
    return folders.map(({ id, uuid, name }) => ({
      uuid,
      name,
      documents: documents.filter(({ folder_id }) => folder_id === id),
    }));
  }
}
