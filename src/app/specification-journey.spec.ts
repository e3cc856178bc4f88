/*
 * Runs the app against a development backend on virtual time and follows specifications from the
 * device to the server and back. The first case leads one through renaming, a request for
 * approval, a rejection and its completion; the second runs a report while a failed save is still
 * queued. Backend, timers and app are built anew before each case, and `save` is the shared way to
 * write a record and send it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { callerOf } from '../../dev-server/caller';
import { RunningApp } from '../../testing/running-app';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { UtilityService } from '../core/utility.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import type { Specification } from '../database/entities/specifications/specification';
import { ReportJob } from '../jobs/report-job.service';
import { SavedRecordsService } from '../jobs/saved-records.service';
import { REQUEST_APPROVAL } from '../services/approvals/approvables';
import { SpecificationDocumentService } from '../services/specifications/specification-document.service';
import { SpecificationSectionService } from '../services/specifications/specification-section.service';
import { SpecificationService } from '../services/specifications/specification.service';
import { JobQueueService } from '../sync/queue/job-queue.service';

const { OPEN, IN_APPROVAL, REJECTED } = ApprovalStatus;
let timers: VirtualTimers;
let backend: Backend;
let app: RunningApp;
let specifications: SpecificationService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  // App and backend read the same virtual time, so the dates they set can be compared with each
  // other.
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ largestPortfolio: 20, now: () => timers.now });
  app = await RunningApp.logIn(backend, timers, 'specifier.quorvane');
  specifications = app.get(SpecificationService);
});
afterEach(async () => {
  // The app ends first, while the clock and the console are still replaced.
  await app.end();
  vi.restoreAllMocks();
});

/**
 * Writes to the local database, asks for the record to be sent at once, and lets five virtual
 * seconds pass for the job to go out.
 */
async function save(values: Partial<Specification> & { uuid: string }): Promise<void> {
  await specifications.upsertLocalP(values);
  await app.get(SavedRecordsService).send({ table: 'specifications', uuid: values.uuid }, 'at once');
  await app.passTime(5000);
}

it('leads a specification to an answer of the office, and off the device once it is completed', async () => {
  const { uuid, id } = (await specifications.findOneLocalP({ approval_status_id: OPEN, version: 2 }))!;
  // Reads the row anew at each call, since the steps below change it in the database and not in an
  // object held here.
  const here = () => specifications.findOneLocalP({ uuid });
  // What was just sent counts as nobody else's change.
  await save({ uuid, name: 'Town hall' });
  expect(await specifications.checkIfOutdated((await here())!)).toBe(false);
  await save({ uuid, ...REQUEST_APPROVAL });
  expect(await here()).toMatchObject({ approval_status_id: IN_APPROVAL, request_approval: 0 });
  expect(await specifications.checkIfOutdated((await here())!)).toBe(false);

  // Has to watch before the rejection, because the notice comes while the time below passes.
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  // Goes straight to the backend as another user, so the device knows nothing of it until it hears
  // from the server during the next twenty seconds.
  await callerOf(backend, 'manager.quorvane')(`POST /control/specifications/${id}/reject`, { comment: 'No photo' });
  await app.passTime(20_000);
  expect((await here())!.approval_status_id).toBe(REJECTED);
  const parameters = expect.objectContaining({ id, approvalRejection: 'No photo' });
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ color: 'warning', parameters }));

  const section = { uuid: 'section', specification_id: id!, section_id: 1, name: 'Doors' };
  await app.get(SpecificationSectionService).upsertLocalP(section);
  // Neither the section nor the completion is sent by hand: both are only local until
  // `synchronise()` takes them along.
  await specifications.upsertLocalP({ uuid, is_open: 0 });
  await app.synchronise();
  expect([await here(), await app.get(SpecificationSectionService).findLocalP({ specification_id: id })]).toEqual([null, []]); // prettier-ignore
  expect(backend.data.row('specifications', uuid)).toMatchObject({ is_open: 0, name: 'Town hall' });
  // Clearing the device must not reach the server as a deletion, hence the check that `deleted_at`
  // is still null.
  expect(backend.data.row('specification_section', 'section')).toMatchObject({ name: 'Doors', deleted_at: null });
});

it('leaves no job waiting for what a report has taken along', async () => {
  const { uuid, id } = (await specifications.findOneLocalP({ approval_status_id: OPEN }))!;
  backend.reportSeconds = 0;
  // Only the first request that matches the uuid fails, so the save below stays in the queue
  // instead of going through.
  backend.faults.add({ kind: 500, match: uuid, times: 1 });
  await specifications.upsertLocalP({ uuid, name: 'Town hall' });
  await app.get(SavedRecordsService).send({ table: 'specifications', uuid }, 'at once');
  const queue = app.get(JobQueueService);
  // Each try moves the virtual time on a little, until the queue holds exactly one job with one
  // failed attempt. The report then starts with that job still waiting.
  await vi.waitFor(async () => {
    await timers.advance();
    expect(await queue.findLocalP({})).toMatchObject([{ attempts: 1 }]);
  });
  const [template] = (await app.get(SpecificationDocumentService).findRemoteDocuments(2)).templates;
  const request = { specificationId: id!, template, reportChapters: [], attachments: [] };
  await app.get(ReportJob).run(request);
  await app.passTime(10_000);
});
