/*
 * Builds the list of optional chapters for a report from the flags of a specification. A user who
 * may choose gets three chapters, preset from those flags. A visit report adds its own chapter,
 * switched on, whatever the user may choose; with neither the list is empty.
 */
import type { Specification } from '../../../database/entities/specifications/specification';
import type { ReportChapter } from '../../../services/specifications/report-request';

/**
 * The short name becomes a translation key, so 'nen' gives reports.specificationParts.chapters.nen
 * while the id stays nenScores.
 */
const chapter = (id: string, name: string, repgen_param: string, value: boolean): ReportChapter => ({
  ...{ id, repgen_param, value },
  name: `reports.specificationParts.chapters.${name}`,
});

/** The chapters that a report can have or leave out, as the types of the specification suggest. */
export const chaptersOf = (specification: Specification, mayChoose: boolean): ReportChapter[] => [
  ...(mayChoose
    ? [
        chapter('nenScores', 'nen', 'show_nen2767', specification.hasNen),
        chapter('warranty', 'warranty', 'show_warranty', specification.hasWarranty),
        chapter(
          'maintenanceScheme',
          'maintenanceScheme',
          'show_maintenance_scheme',
          specification.hasMaintenanceScheme,
        ),
      ]
    : []),
  ...(specification.isVisitReport ? [chapter('visitReport', 'visitReport', 'visitReport', true)] : []),
];
