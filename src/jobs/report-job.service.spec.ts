/*
 * Runs `ReportJob` against a development back end and checks which names that has at the moment it
 * is asked for the data of a report. Each test starts with a specification that was renamed here
 * and a section that was added here, neither of them sent. A wrapped `fetch` notes the names, so
 * an empty `reported` means that no such request was made.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import type { RepgenError } from '../services/specifications/repgen-error';
import { ReportGenerationService } from '../services/specifications/report-generation.service';
import { SpecificationDocumentService } from '../services/specifications/specification-document.service';
import { SpecificationSectionService } from '../services/specifications/specification-section.service';
import { SpecificationService } from '../services/specifications/specification.service';
import { ReportJob } from './report-job.service';

let backend: Backend;
let device: Device;
let app: Injector;
let specificationId: number;
/** The names that the back end has when it puts the data of a report together. */
let reported: unknown[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  backend.reportSeconds = 0;
  reported = [];
  // Taken before `fetch` is replaced: the wrapper would otherwise call itself without end.
  const { fetch } = backend;
  backend.fetch = (request) => {
    if (request.url.includes('report-data')) {
      // Noted before the request is passed on. The tables are read in this order, so the
      // specification comes before its section in the expected lists.
      reported.push(...['specifications', 'specification_section'].flatMap((table) => backend.data.rows(table).map(({ name }) => name))); // prettier-ignore
    }
    return fetch(request);
  };
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  const own = { uuid: 'mine', owner_id: 1018, is_open: 1, name: 'Mill' };
  specificationId = backend.data.insert('specifications', record('specifications', own)).id;
  // Brings the specification here as "Mill", so that the next line edits a row that the back end
  // already has under its old name.
  await app.get(SpecificationService).synchronizeP();
  await app.get(SpecificationService).upsertLocalP({ uuid: 'mine', name: 'Town mill' });
  const section = { specification_id: specificationId, section_id: 1, name: 'Wash twice' };
  await app.get(SpecificationSectionService).upsertLocalP(section);
});
afterEach(() => device.end());

/**
 * Calls the job directly and not through the queue, so a test sees its rejection itself.
 */
async function generate(): Promise<void> {
  const [template] = (await app.get(SpecificationDocumentService).findRemoteDocuments(2)).templates;
  await app.get(ReportJob).run({ specificationId, template, reportChapters: [], attachments: [] });
}

it('makes a report of what its author sees, although it had not left yet', async () => {
  await generate();
  expect(reported).toEqual(['Town mill', 'Wash twice']);
});

it.each([422, 503] as const)(
  'makes no report without what was answered with %s, and says what that is',
  async (kind) => {
    const failures: RepgenError[] = [];
    app.get(ReportGenerationService).failures$.subscribe((failure) => failures.push(failure));
    // Only the first request for sections fails. The second `generate` below therefore gets
    // through with the same data.
    backend.faults.add({ kind, match: 'specification-sections', times: 1 });
    await expect(generate()).rejects.toMatchObject({ summary: 'reports.message.error.notSent' });
    // The line is made by `tellUnsent` from the table and the name of the row. The renamed
    // specification is not listed, so only the section was still unsent.
    expect(failures).toMatchObject([{ errors: ['models.specification_section: Wash twice'] }]);
    expect(reported).toEqual([]);
    // The failed run has left the section unsent, not lost: this one sends it and then makes the
    // report.
    await generate();
    expect(reported).toEqual(['Town mill', 'Wash twice']);
  },
);
