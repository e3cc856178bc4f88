import { inject, Injectable } from '@angular/core';
import { StateStore } from '../core/state-store';
import { TranslationService } from '../core/translation.service';

export interface SyncProgressState {
  /** The current model and stage, or a translation key. */
  totalProgressMessage: string;
  /** From 0 to 1. */
  progress: number;
  /** What has been handled of how much, such as "100 / 230". */
  paginationText: string;
  /** Tables with edits that the back end turned down in this run. */
  refusedTables: string[];
}

const START: SyncProgressState = {
  totalProgressMessage: 'synchronization.message.progress.calculating',
  progress: 0.01,
  paginationText: '',
  refusedTables: [],
};

/** How far the running synchronisation is. Its steps write it, toolbar and modals show it. */
@Injectable({ providedIn: 'root' })
export class SynchronizationModalService extends StateStore<SyncProgressState> {
  private readonly translation = inject(TranslationService);

  readonly data$ = this.state$;
  readonly totalProgressMessage$ = this.select((state) => state.totalProgressMessage);
  readonly progress$ = this.select((state) => state.progress);
  readonly paginationText$ = this.select((state) => state.paginationText);

  /** Counts the stages told, since a translation that is slow to load must not hide a later stage. */
  private stage = 0;

  constructor() {
    super(START);
  }

  setData(data: Partial<SyncProgressState>): void {
    this.setState(data);
  }

  setPaginationData({ count, currentPage, total }: { count: number; currentPage: number; total: number }): void {
    this.setState({ paginationText: `${count * currentPage} / ${total}` });
  }

  /** `model` is shown as it is, `message` is a translation key. */
  async setTotalProgressMessage({ model, message }: { model: string; message: string }): Promise<void> {
    const stage = ++this.stage;
    const text = await this.translation.translate(message);
    if (stage === this.stage) this.setState({ totalProgressMessage: `${model} - ${text}` });
  }

  /** What is being done with the records of a service; `stage` ends the translation key. */
  async showStage(service: { getI18nModelName(): Promise<string> }, stage: string): Promise<void> {
    const model = await service.getI18nModelName();
    await this.setTotalProgressMessage({ model, message: `synchronization.message.progress.${stage}` });
  }

  addRefusal(table: string): void {
    this.setState({ refusedTables: [...new Set([...this.state.refusedTables, table])] });
  }

  reset(): void {
    this.stage++;
    this.setState(START);
  }
}
