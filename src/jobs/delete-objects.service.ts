import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';
import { StateStore } from '../core/state-store';
import { UtilityService } from '../core/utility.service';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthService } from '../session/auth.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import type { GivenUpJob } from '../sync/queue/job-runner';
import { ModelServices, type ServiceName } from '../services/model-services';

export interface DeleteObjectsState {
  /** How many services the check goes through. */
  servicesCount: number;
  /** Position of the service that is checked, -1 while no check runs. */
  currentDeleteIndex: number;
  /** Where the position is kept, so that a check goes on after a restart. */
  storageKey?: string;
}

const EVENT = 'removeRemoteDeletedObjectsLocally';
/** Whose rows are looked for on the back end, in this order. Devices keep a position in it, so new ones come last. */
const SERVICES: (ServiceName | ServiceName[])[] = [
  'MyAccountsService',
  'AccountContactService',
  'VisitService',
  'SpecificationService',
  'DirectOrderService',
  'DirectOrderProductService',
  'AccountGroupService',
  'AccountAccountGroupService',
  'ProductColorService',
  'ProductProductColorService',
  // A photo of a survey leaves its answer as well.
  ['SurveyAnswerAttachmentService', 'AttachmentService'],
  'MyAddressesService',
  'VisitPlanService',
  'VisitPlanTemplateService',
  'OpportunityService',
  'TaskService',
  'DocumentsService',
  'SurveyQuestionService',
  'ProductService',
];
/** After so many jobs in vain the next one would fail as well. */
const MAX_GIVEN_UP_JOBS = 3;
const NOTHING = { index: -1, jobs: 0 };

/** The check for objects that the back end has deleted: one job for each service, one after the other. */
@Injectable({ providedIn: 'root' })
export class DeleteObjectsService extends StateStore<DeleteObjectsState> {
  private readonly services = inject(ModelServices);
  private readonly storage = inject(KeyValueStore);
  private readonly utility = inject(UtilityService);
  /** The position that fails, and how many of its jobs were given up. */
  private failing = NOTHING;

  readonly data$ = this.state$;

  constructor() {
    super({ servicesCount: 0, currentDeleteIndex: -1 });
    inject(AuthService)
      .authenticatedUser$.pipe(filter((user) => !!user))
      .subscribe((user) => void this.restore(`${user!.username}.todelete.tmp`));
    inject(JobQueueService).givenUp$.subscribe((failure) => void this.countFailure(failure));
  }

  start(): void {
    this.failing = NOTHING;
    this.setState({ currentDeleteIndex: 0 });
  }

  /** Checks the service at this position and moves on to the next one, which gets a job of its own. */
  async deleteLocalObjects(index: number): Promise<void> {
    const { storageKey } = this.state;
    if (!storageKey) return;
    for (const name of [SERVICES[index] ?? []].flat()) {
      await (await this.services.find(name)).removeRemoteDeletedLocalData();
    }
    if (index + 1 < SERVICES.length) {
      await this.storage.set(storageKey, String(index + 1));
      this.setState({ currentDeleteIndex: index + 1 });
      return;
    }
    await this.storage.remove(storageKey);
    this.setState({ currentDeleteIndex: -1 });
    this.utility.presentI18nToast({ key: 'deleteObjects.messages.finish', ends: [EVENT] });
  }

  private async restore(storageKey: string): Promise<void> {
    this.setState({ storageKey, servicesCount: SERVICES.length });
    const position = await this.storage.get<string>(storageKey);
    if (position !== null) this.setState({ currentDeleteIndex: Number(position) });
  }

  /** A position that keeps failing would be tried for ever. A lost connection is no reason to end the check. */
  private async countFailure({ job, connectionLost, logId }: GivenUpJob): Promise<void> {
    const { event, eventParams } = job.payload_value;
    if (event !== EVENT || connectionLost) return;
    const index = Number(eventParams?.['index']);
    this.failing = { index, jobs: index === this.failing.index ? this.failing.jobs + 1 : 1 };
    if (this.failing.jobs < MAX_GIVEN_UP_JOBS) return;
    this.failing = NOTHING;
    if (this.state.storageKey) await this.storage.remove(this.state.storageKey);
    this.setState({ currentDeleteIndex: -1 });
    const key = 'synchronization.message.error.syncError';
    void this.utility.presentErrorToast({ key, options: { logId, syncId: job.sync_id, place: EVENT } });
  }
}
