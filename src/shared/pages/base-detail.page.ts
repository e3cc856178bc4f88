import { Directive, inject, type Type } from '@angular/core';
import type { Subscription } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { StandardListName } from '../../services/system/standard-list-names';
import { PickerService, type InputsOf, type Picker } from '../pickers/picker.service';
import { SubscriberCleanupBase } from './subscriber-cleanup-base';

/** What a choice is copied into: a record editor, or whatever holds the screen's model in a signal. */
export interface ChoiceTarget {
  merge(values: object): void;
}

/** The synchronisation under way, where a screen knows of one. */
export interface SyncInformation {
  is_syncing?: boolean;
  type?: string;
  entity_being_synced?: { uuid: string; table: string };
}

interface EditedModel {
  uuid?: string;
  table: string;
}

/** Base of detail pages: renews them after a synchronisation, opens pickers, reports errors. */
@Directive()
export abstract class BaseDetailPage extends SubscriberCleanupBase {
  protected readonly utility = inject(UtilityService);
  protected readonly logger = inject(LoggerService);
  protected readonly pickers = inject(PickerService);
  /** Set by a page that must not be edited while its record is being sent. */
  protected synchronizationService?: { information(): SyncInformation | undefined };
  private viewUpdates?: Subscription;

  ionViewWillEnter(): void {
    this.subscribeToViewUpdate();
  }

  /** Once for each page, however often it is entered. */
  subscribeToViewUpdate(): void {
    if (this.viewUpdates && !this.viewUpdates.closed) return;
    this.viewUpdates = this.events.subscribe<{ updateView?: boolean } | undefined>('view:update', (data) => {
      if (data?.updateView !== false) this.updatePageContent();
    });
    this.subscribers.push(this.viewUpdates);
  }

  updatePageContent(): void {
    this.ionViewWillEnter();
  }

  handleError(error: unknown, section?: string, key?: string): Promise<unknown> {
    return this.utility.handleError(error, section, key);
  }

  /** Lets the user choose, and copies what was chosen onto the target. */
  async onListItemSelect<Component extends Picker>(
    component: Type<Component>,
    inputs: InputsOf<Component>,
    target: ChoiceTarget,
  ): Promise<void> {
    const chosen = await this.pickers.open(component, inputs);
    if (chosen) target.merge(chosen);
  }

  /** The same for a standard list: the item's fields get names that begin with the prefix. */
  async onListItemStdListItemSelect(
    { type, title, showUuids }: { type: string; title: string; showUuids?: string[] },
    prefix: string,
    target: ChoiceTarget,
  ): Promise<void> {
    const item = await this.pickers.pickStandardListItem(type as StandardListName, title, showUuids);
    if (item) target.merge(standardListFields(prefix, item));
  }

  /** As wide as a phone. */
  smallWidth(): boolean {
    return window.innerWidth < 767;
  }

  isEditable({ model, log = false }: { model: EditedModel; log?: boolean }): boolean {
    const information = this.synchronizationService?.information() ?? {};
    const editable = isEditableDuring(information, model);
    if (log) {
      void this.logger.debug('Checking if model is editable at the moment', {
        section: 'is-editable',
        uuid: model.uuid,
        model_table: model.table,
        model_data: JSON.stringify(model),
        is_editable: editable,
        sync_info: JSON.stringify(information),
      });
    }
    return editable;
  }
}

/** While single records are sent, the others of the same table may be edited. */
export function isEditableDuring(information: SyncInformation, { uuid, table }: EditedModel): boolean {
  const { is_syncing, type, entity_being_synced: sent } = information;
  return !is_syncing || (type === 'single-sync' && !!sent && sent.uuid !== uuid && sent.table === table);
}

export function standardListFields(prefix: string, item: StandardListItem): Record<string, unknown> {
  const { id, uuid, type, value, i18n_key } = item;
  return Object.fromEntries(
    Object.entries({ id, uuid, type, value, i18n_key }).map(([name, field]) => [`${prefix}_${name}`, field]),
  );
}
