/*
 * Sends a specification through its cascade and asks for the report afterwards, because the report
 * is made from what the back end has. If sending fails, the run ends there: the rows still unsent
 * are looked up, named in the language of the user and reported through the generation service.
 */
import { inject, Injectable } from '@angular/core';
import { TranslationService } from '../core/translation.service';
import { DatabaseService } from '../database/database.service';
import { unsentOfWholeQuery } from '../services/record-parts';
import { ReportGenerationService } from '../services/specifications/report-generation.service';
import type { ReportRequest } from '../services/specifications/report-request';
import { SpecificationService } from '../services/specifications/specification.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SpecificationCascade } from './specification-cascades.service';

/** Has a report made of a specification as it is here: what the back end does not have of it yet leaves first. */
@Injectable({ providedIn: 'root' })
export class ReportJob {
  private readonly cascade = inject(SpecificationCascade);
  private readonly database = inject(DatabaseService);
  private readonly generation = inject(ReportGenerationService);
  private readonly queue = inject(JobQueueService);
  private readonly specifications = inject(SpecificationService);
  private readonly translation = inject(TranslationService);

  async run(request: ReportRequest): Promise<void> {
    const specification = await this.specifications.findOneLocalP({ id: request.specificationId });
    // A specification that is not stored here has nothing to send, and its report is asked for all
    // the same.
    if (specification) {
      const { uuid } = specification;
      // `tellUnsent` never resolves, so after a failure neither the next line nor the report is
      // reached.
      await this.cascade.sendAll(uuid, { options: {} }).catch((error: unknown) => this.tellUnsent(uuid, error));
      await this.queue.retryGivenUpJobs();
    }
    await this.generation.generateReport(request);
  }

  private async tellUnsent(uuid: string, error: unknown): Promise<never> {
    const rows = await this.database.rows({ sql: unsentOfWholeQuery('specifications'), values: [uuid] });
    // The row `['specification_section', 'Wash twice']` becomes the translated table, a colon and
    // "Wash twice". Without a name only the table is left, and the `Set` below merges such equal
    // lines into one.
    const lines = rows.map(async ([table, name]) =>
      [await this.translation.translate(`models.${table}`), name].filter(Boolean).join(': '),
    );
    const summary = await this.translation.translate('reports.message.error.notSent');
    const errors = [...new Set(await Promise.all(lines))];
    return this.generation.fail({ summary, explanation: '', errors }, error);
  }
}
