import { inject, Injectable, Injector } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { NoticesService } from '../core/notices.service';
import { blankSecrets } from '../core/secrets';
import { TranslationService } from '../core/translation.service';
import { UtilityService } from '../core/utility.service';
import { KeepAwake } from '../platform/keep-awake';
import { isOfParts, PartFailures } from '../sync/part-failures';
import { PersistentReads } from '../sync/persistent-reads.service';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';
import { MODEL_SERVICES, ModelServices, type ModelService, type ServiceName } from '../services/model-services';
import type { Skipped, Step, Way } from './step-lists/step';

export type Operation = () => Promise<unknown>;

type Service = Required<ModelService>;

/** What the steps of a run have to know of the earlier ones. */
interface Done {
  /** The tables that a first synchronisation has filled already. */
  filled: Set<string>;
  /** The services that have read their models. Some stand in several groups of steps. */
  read: Set<Service>;
}

const WAYS: Partial<Record<Way, (service: Service, done: Done) => Promise<void>>> = {
  'two-way': (service, { read }) => service.synchronizeP(read.has(service)),
  'one-way': (service, { read }) => service.synchronizeOneWayP(read.has(service)),
  'from the initial date': (service) => service.synchronizeFromInitialDate(),
  first: (service, { filled }) => service.synchronizeFirst(filled),
};

const SENDING: Way[] = ['two-way', 'from the initial date'];

/** Runs the steps of a synchronisation, one after the other. */
@Injectable({ providedIn: 'root' })
export class StepRunner {
  private readonly injector = inject(Injector);
  private readonly keepAwake = inject(KeepAwake);
  private readonly logger = inject(LoggerService);
  private readonly notices = inject(NoticesService);
  private readonly progress = inject(SynchronizationModalService);
  private readonly reads = inject(PersistentReads);
  private readonly services = inject(ModelServices);
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);

  /** The steps as operations of one run. */
  operations(steps: (Step | Skipped)[]): Operation[] {
    const done: Done = { filled: new Set(), read: new Set() };
    return steps.map((step) => () => this.perform(step, done));
  }

  /**
   * A failure ends the run. Where only single rows could not be sent, the user gets the news of the other tables first.
   * `name` stands in the log entries, `section` beside them.
   */
  async run(operations: Operation[], section: string, name = section): Promise<void> {
    if (this.reads.running++ === 0) await this.keepAwake.start();
    this.progress.reset();
    void this.logger.debug(`${name} started`, { section, modelsCount: operations.length });
    const failures = new PartFailures();
    try {
      for (const [index, operation] of operations.entries()) {
        // Beside its lists a step asks for less, such as which rows are gone.
        const work = () => this.reads.read(`${section} ${index}`, operation);
        await failures.attempt(work, (error) => !isOfParts(error));
        this.progress.setData({ progress: (index + 1) / operations.length });
      }
      failures.tell();
      void this.logger.info(`${name} completed`, { section });
      if (!this.progress.state.refusedTables.length) this.utility.endNotices([section]);
    } catch (error) {
      void this.logger.debug(`${name} failed`, { section, error: JSON.stringify(blankSecrets(error)) });
      throw error;
    } finally {
      void this.tellRefusedChanges(section);
      if (--this.reads.running === 0) await this.keepAwake.stop();
    }
  }

  private async perform(step: Step | Skipped, done: Done): Promise<void> {
    if (typeof step !== 'string') {
      void this.logger.info(step.skip);
      return;
    }
    const name = step.slice(0, step.indexOf(' ')) as ServiceName;
    const way = step.slice(name.length + 1) as Way;
    const service = await this.services.find(name);
    const { table } = MODEL_SERVICES[name];
    if (SENDING.includes(way)) {
      const failures = new PartFailures();
      await failures.attempt(() => this.giveUpLateChanges(table));
      // Nothing leaves before it is known whether it comes too late.
      if (failures.any) await service.synchronizeOneWayP();
      failures.tell();
    } else if (table === 'visits') {
      // The read makes real visits of the drafts of an approved plan. After that nothing tells what came too late.
      await this.giveUpLateChanges(table).catch((error: unknown) => this.logger.warn({ table, error }, 'Nobody could tell what came too late')); // prettier-ignore
    }
    const run = WAYS[way];
    if (run) await run(service, done).then(() => done.read.add(service));
    else await (service as unknown as Record<string, Operation>)[way.replace('()', '')]();
  }

  /** Loaded with the first step that needs it, since it brings the code of orders, plans and specifications. */
  private async giveUpLateChanges(table: string): Promise<void> {
    const { LateChanges } = await import('../services/approvals/late-changes.service');
    await this.injector.get(LateChanges).giveUp(table);
  }

  /**
   * Once for each run: the changes stay here, and only their user can mend them. The job of a single record may have said
   * the same: its notice still stands then, and goes with its cause.
   */
  private async tellRefusedChanges(section: string): Promise<void> {
    const tables = this.progress.state.refusedTables;
    if (!tables.length) return;
    const names = await Promise.all(tables.map((table) => this.translation.translate(`models.${table}`)));
    const key = 'synchronization.message.error.changesRefused';
    const params = { models: names.join(', ') };
    const heading = await this.translation.translate(key, params);
    if (this.notices.errors().some((notice) => notice.heading === heading && notice.place !== section)) return;
    await this.utility.presentErrorToast({ key, options: { params, place: section } });
  }
}
