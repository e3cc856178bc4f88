/*
 * Ties the event names of the job queue to the services that do the work. Each registration gives
 * a loader, which imports the module of the service when a job runs, and a function that calls a
 * method of it with the parameters of the job. The injector handed in supplies both the registry
 * and the services. A rejection, from the import or from the service, passes through the
 * registered handler to whoever runs the job. The imports of the parameter types must stay `type`
 * only, or the modules would load together with this one.
 */
import type { Injector, Type } from '@angular/core';
import type { QueueJob } from '../database/entities/system/queue-job';
import type { ReportRequest } from '../services/specifications/report-request';
import { JobHandlers } from '../sync/queue/job-handlers';
import type { DatabaseSubmission } from './application-crash-reports.service';
import type { SingleEntityParams } from './single-entity-sync.service';
import type { SyncModalOptions } from './synchronization.service';

/** What the events of the job queue do. Nothing of it is loaded before its first job. */
export function registerJobHandlers(injector: Injector): void {
  const handlers = injector.get(JobHandlers);
  // The class has to be imported first, because it is the key by which the injector finds the
  // service. A later job of the same event calls `load` again and gets the module that is already
  // loaded. `Params` is checked by nothing at run time: it has to agree with what is stored when
  // the job is queued.
  const register = <Service, Params extends object>(
    event: string,
    load: () => Promise<Type<Service>>,
    run: (service: Service, params: Params, job: QueueJob) => Promise<void>,
  ) => handlers.register<Params>(event, async (params, job) => run(injector.get(await load()), params, job));

  // Shared by `fullSync` and `triggerSync`, which call different methods of the same service.
  const synchronization = () => import('./synchronization.service').then((file) => file.SynchronizationService);

  // The only handler here that hands on the job itself beside its parameters.
  register(
    'singleEntitySync',
    () => import('./single-entity-sync.service').then((file) => file.SingleEntitySyncService),
    (service, params: SingleEntityParams, job) => service.singleEntitySync(params, job),
  );
  register(
    'firstSync',
    () => import('./first-sync.service').then((file) => file.FirstSyncService),
    (service) => service.start(),
  );
  register('fullSync', synchronization, (service) => service.synchronizeP());
  register('triggerSync', synchronization, (service, params: SyncModalOptions) => service.openSyncModal(params));
  // Without a `syncType` undefined is handed on, and the default of `start` takes its place. The
  // function still needs an object to take it from.
  register(
    'triggerReSync',
    () => import('./resync.service').then((file) => file.ResyncService),
    (service, { syncType }: { syncType?: string }) => service.start(syncType),
  );
  register(
    'processAppHooks',
    () => import('./process-hooks.service').then((file) => file.ProcessHooksService),
    (service) => service.process(),
  );
  register(
    'removeRemoteDeletedObjectsLocally',
    () => import('./delete-objects.service').then((file) => file.DeleteObjectsService),
    (service, { index }: { index: number }) => service.deleteLocalObjects(index),
  );
  register(
    'checkForApprovalDirectOrders',
    () => import('../services/approvals/direct-order-approval.service').then((file) => file.DirectOrderApprovalService),
    (service, params: { uiFeedback?: boolean }) => service.updateOrdersInApproval(params),
  );
  register(
    'checkForApprovalSpecifications',
    () =>
      import('../services/specifications/specification-approvals.service').then((file) => file.SpecificationApprovals),
    (service, params: { uiFeedback?: boolean }) => service.updateInApprovalSpecifications(params),
  );
  register(
    'generateSpecificationReport',
    () => import('./report-job.service').then((file) => file.ReportJob),
    (service, params: ReportRequest) => service.run(params),
  );
  // `SalesRepDataService.ask` queues this event with `{ visitId }`, so the name and the form of
  // the parameters have to change in both places together.
  register(
    'requestVisitSalesRepData',
    () => import('./sales-rep-data.service').then((file) => file.SalesRepDataService),
    (service, params: { visitId: number }) => service.requestVisitSalesRepData(params),
  );
  register(
    'performDbUpload',
    () => import('./application-crash-reports.service').then((file) => file.ApplicationCrashReportsService),
    (service, params: DatabaseSubmission) => service.performDbUpload(params),
  );
}
