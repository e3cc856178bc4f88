/*
 * Has reports made and mailed through the real services on a simulated device, with the back end
 * and the generator played in the same process. Each test starts with one synchronised
 * specification; a shared helper requests a report and collects what was announced, what was told
 * as a failure and what was thrown. Console output is kept so that tests can search it for
 * secrets. The last two tests call the functions that turn errors into messages directly, without
 * a device.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { HttpFailure } from '../../platform/native-http';
import { JobQueueStateService } from '../../sync/queue/job-queue-state.service';
import { dataError, repgenError, type RepgenError } from './repgen-error';
import { ReportGenerationService } from './report-generation.service';
import { SpecificationDocumentService } from './specification-document.service';
import { SpecificationReportService } from './specification-report.service';
import { SpecificationService } from './specification.service';

describe('reports', () => {
  let backend: Backend;
  let device: Device;
  let app: Injector;
  let specificationId: number;
  let log: string[];

  beforeEach(async () => {
    log = [];
    // Entries are kept as JSON, so that a secret deep inside the logged details is found as well.
    vi.spyOn(console, 'log').mockImplementation((...entry) => void log.push(JSON.stringify(entry)));
    backend = createBackend({ empty: true });
    backend.reportSeconds = 0;
    device = new Device(backend);
    app = await device.logIn('specifier.quorvane');
    const own = { uuid: 'mine', owner_id: 1018, is_open: 1 };
    specificationId = backend.data.insert('specifications', record('specifications', own)).id;
    // `generateReport` looks the specification up on the device and throws if it isn't there, so
    // it has to be synchronised first.
    await app.get(SpecificationService).synchronizeP();
  });
  afterEach(() => device.end());

  // The index picks the outcome: 0 gives a report without warnings, 1 one with a warning, and 2 is
  // refused by the generator.
  async function generate(template: number) {
    const announced: unknown[] = [];
    const failures: RepgenError[] = [];
    // Subscribed before the request, since `failures$` repeats nothing to latecomers. The queue
    // state is set back to null after each answer, which is why empty values are filtered out
    // below.
    app.get(JobQueueStateService).reportGenerated$.subscribe((answer) => announced.push(answer));
    app.get(ReportGenerationService).failures$.subscribe((failure) => failures.push(failure));
    const { templates, attachments } = await app.get(SpecificationDocumentService).findRemoteDocuments(2);
    // `id` and `repgen_param` differ on purpose: the back end must get the first, the generator
    // the second.
    const chapter = { id: 'warranty', name: 'x', repgen_param: 'show_warranty', value: false };
    const request = { specificationId, template: templates[template], reportChapters: [chapter], attachments };
    const error = await app.get(ReportGenerationService).generateReport(request).then(() => null, (reason: unknown) => reason); // prettier-ignore
    return { announced: announced.filter(Boolean), failures, error };
  }
  const here = () => app.get(SpecificationReportService).getReports(specificationId);

  it('are made by the template, stored and announced with their warnings, and no token is logged', async () => {
    const { fetch } = backend;
    const asked: Request[] = [];
    backend.fetch = (request) => {
      // A body can be read only once, so the test keeps a copy and leaves the original to the back
      // end.
      if (/report-data|generate/.test(request.url)) asked.push(request.clone());
      return fetch(request);
    };
    expect(await generate(1)).toMatchObject({ announced: [{ warnings: [{ type: 'tag_split' }] }], error: null });
    expect(await here()).toMatchObject([{ specification_id: specificationId, title: 'ADV-00001' }]);
    const [data, generation] = asked;
    // No chapter is called `kis`; the service adds it to every request. In the query the values
    // are text, in the generator's JSON they are booleans.
    expect(Object.fromEntries(new URL(data.url).searchParams)).toEqual({ kis: 'true', warranty: 'false' });
    expect(data.headers.get('Localize')).toBe('true');
    const sent = await generation.json();
    expect(sent.data).toMatchObject({ kis: true, show_warranty: false, uuid: 'mine' });
    const attached = [4, 5, 6].map((id) => ({ id, checked: false, selected: true }));
    expect(sent.attachments).toMatchObject(attached);
    // The scheme before the generator's token is cut off, so that the token is found even where it
    // was logged alone.
    const secrets = [sent.user.authorization, generation.headers.get('Authorization')!.split(' ')[1]];
    for (const secret of secrets) expect(log.join('\n')).not.toContain(secret);
  });

  it('that were refused are told in the words of the generator', async () => {
    const { announced, failures, error } = await generate(2);
    const told = {
      summary: 'The template could not be filled',
      explanation: 'Some tags are wrong.',
      errors: ['The tag {customer} is not closed', 'The tag {date} is unknown'],
    };
    // The same failure arrives twice, through `failures$` and as the rejection, and nothing is
    // announced.
    expect([announced, failures, error]).toEqual([[], [told], told]);
  });

  it('count as made when only storing them here fails, and come with the next synchronisation', async () => {
    // Hits the step that fetches the new report for this device. The service only logs a warning
    // there, because the report already exists.
    backend.faults.add({ kind: 500, match: 'GET attachments', times: 1 });
    expect(await generate(0)).toMatchObject({ announced: [{ warnings: [] }], error: null });
    expect(await here()).toEqual([]);
    // Belongs to a specification that this device doesn't have. The count of all local reports at
    // the end shows that it is not kept.
    backend.data.insert('attachments', { type_id: 220040, related_model_uuid: 'unknown' });
    await app.get(SpecificationReportService).synchronizeP();
    expect(await here()).toHaveLength(1);
    expect(await app.get(SpecificationReportService).findLocalP({})).toHaveLength(1);
  });

  it('are mailed, but not without a recipient', async () => {
    await generate(0);
    const [{ uuid }] = await here();
    const mail = { to: 'a@b.example', cc: '', bcc: '', subject: '', content: '', report_uuid: uuid };
    const service = app.get(ReportGenerationService);
    await service.sendReportEmail('mine', mail);
    // The service doesn't check the recipient itself; the refusal is the back end's answer.
    await expect(service.sendReportEmail('mine', { ...mail, to: '' })).rejects.toMatchObject({ status: 422 });
    // A uuid that comes from outside asks for nothing else.
    const elsewhere = '../specifications/mine/send-report?x=';
    // Put into the path as it stands, this would lead back to the specification `mine` and send
    // the mail. The 404 shows that it is taken as one unknown uuid.
    await expect(service.sendReportEmail(elsewhere, mail)).rejects.toMatchObject({ status: 404 });
    expect(log.join('\n')).not.toContain(uuid);
  });
});

// The second error in the first case has no explanation and is dropped. An empty `error` object
// still counts as an answer, but without a message. Text that can't be parsed falls back to the
// message of the failure itself.
it.each([
  [
    '{"message":"M","properties":{"explanation":"E","errors":[{"properties":{"explanation":"1"}},{}]}}',
    'M',
    'E',
    ['1'],
  ],
  ['{"error":{}}', 'Unknown Error!', '', []],
  ['no JSON', 'HTTP 400', '', []],
])('reads from the answer "ERROR: %s" what went wrong', (text, summary, explanation, errors) => {
  // Status 400 and the prefix are both needed for the text to be parsed at all.
  expect(repgenError(new HttpFailure(400, `ERROR: ${text}`, ''))).toEqual({ summary, explanation, errors });
});

it('tells where the data of a specification could not be read', () => {
  // The body `Down` is told, not the message of the failure.
  const failure = dataError(new HttpFailure(500, 'Down', 'x'), 'http://crm/report-data');
  expect(failure).toMatchObject({ explanation: 'URL: http://crm/report-data', errors: ['Down'] });
});
