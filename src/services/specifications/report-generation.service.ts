import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { environment } from '../../core/environment';
import { HttpNativeService } from '../../core/http-native.service';
import { LoggerService } from '../../core/logger.service';
import { AccessTokenStore } from '../../session/access-token';
import { JobQueueStateService } from '../../sync/queue/job-queue-state.service';
import { RemoteApi, unreadable, type RemoteRow } from '../../sync/remote-api.service';
import { dataError, repgenError, type RepgenError } from './repgen-error';
import type { RepgenAnswer, ReportChapter, ReportDocument, ReportEmail, ReportRequest } from './report-request';
import { SpecificationReportService } from './specification-report.service';
import { SpecificationService } from './specification.service';

const SECTION = 'generate-report';

/** Has reports of specifications made and mailed. The back end does both, so it needs everything first. */
@Injectable({ providedIn: 'root' })
export class ReportGenerationService {
  private readonly api = inject(RemoteApi);
  private readonly http = inject(HttpNativeService);
  private readonly logger = inject(LoggerService);
  private readonly queueState = inject(JobQueueStateService);
  private readonly reports = inject(SpecificationReportService);
  private readonly specifications = inject(SpecificationService);
  private readonly token = inject(AccessTokenStore);
  private readonly failures = new Subject<RepgenError>();

  /** Why a report could not be made, for whoever shows it to the user. */
  readonly failures$ = this.failures.asObservable();

  /** Announces the generator's answer as `reportGenerated` of the job queue. Fails with a `RepgenError`. */
  async generateReport({ specificationId, template, reportChapters, attachments }: ReportRequest): Promise<void> {
    const details = { section: SECTION, specification_id: specificationId, template: template.name };
    void this.logger.info('Report generation started.', details);
    const specification = await this.specifications.findOneLocalP({ id: specificationId });
    if (!specification) throw new Error(`Specification ${specificationId} is not on this device any more.`);

    const url = this.api.url('specifications', specification.uuid, 'report-data');
    const data = await this.api
      .record(url, texts(switches(reportChapters, 'id')), { Localize: 'true' })
      .catch((error: unknown) => this.fail(dataError(error, url), error));
    const content = { ...data, ...switches(reportChapters, 'repgen_param') };
    const answer = await this.generate(content, template, attachments).catch((error: unknown) =>
      this.fail(repgenError(error), error),
    );
    await this.reports.saveGeneratedReport(String(data['adviceNumber'])).catch((error: unknown) => {
      // The report is there. The next synchronisation brings it.
      void this.logger.warn('A new report could not be stored here.', { ...details, error });
    });
    this.queueState.setQueueState({ reportGenerated: answer });
    this.queueState.setQueueState({ reportGenerated: null });
  }

  async sendReportEmail(specificationUuid: string, mail: ReportEmail): Promise<void> {
    // Logged by its id: with the uuid anybody could open the report without a login.
    const report = await this.reports.findOneLocalP({ uuid: mail.report_uuid });
    const details = { section: 'send-specification-report-email', report_id: report?.id };
    void this.logger.info('Send specification report email.', details);
    return this.api.tell(this.api.url('specifications', specificationUuid, 'send-report'), mail);
  }

  private async generate(data: RemoteRow, template: ReportDocument, attachments: ReportDocument[]) {
    const { baseUrl, prefix, version, token } = environment.repgen;
    const url = `${baseUrl}/${prefix}/${version}/document/generate`;
    const { adviceNumber } = data;
    const { Authorization: authorization } = await this.token.authorization();
    const body = {
      template: { source: 'url', url: template.url },
      data,
      document: {
        storage: 'crm',
        title: adviceNumber,
        description: `Specification report: ${adviceNumber}`,
        entity_uuid: data['uuid'],
      },
      // As they stand in a list of files that can be ticked: the generator is made for such.
      attachments: attachments.map((document) => ({ ...document, checked: false, selected: true })),
      // The generator uses the login of the user to read the files and to store the report.
      user: { authorization },
    };
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const answer = await this.http.post(url, body, headers);
    return answerIn(answer.data, url);
  }

  /** Tells why there is no report. */
  async fail(failure: RepgenError, error: unknown): Promise<never> {
    await this.logger.error('Error generating specification report', { section: SECTION, ...failure, error });
    this.failures.next(failure);
    throw failure;
  }
}

/** Which chapters the report has. The back end knows them by their `id`, the generator by their `repgen_param`. */
const switches = (chapters: ReportChapter[], name: 'id' | 'repgen_param'): Record<string, boolean> => ({
  kis: true,
  ...Object.fromEntries(chapters.map((chapter) => [chapter[name], chapter.value])),
});

const texts = (values: Record<string, boolean>): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, String(value)]));

function answerIn(text: string, url: string): RepgenAnswer {
  if (!text) return {};
  try {
    const answer = JSON.parse(text) as { data?: RepgenAnswer } & RepgenAnswer;
    return answer.data ?? answer;
  } catch {
    throw unreadable(url);
  }
}
