/*
 * Adds specifications to the new rows, with their approval steps, building parts, surfaces, texts,
 * scores and attachments. The place of a specification in the run decides its types, state,
 * project and set, while sizes and values are drawn at random. Child rows refer to the id or uuid
 * of their parent, so parents are added first. scoreCards works afterwards on the scores that were
 * left by content, and foreignSpecifications adds bare rows without children.
 */
import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import { Nen2767DefectSeverity } from '../../src/database/entities/specifications/nen2767-score-item';
import { SpecificationType } from '../../src/database/entities/specifications/specification';
import { SpecificationAttachmentType } from '../../src/database/entities/system/attachment';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import { approvalSteps, type Submitter } from './approvals';
import type { NewRows } from './new-rows';
import type { SystemSet } from './paint-catalogue';

const { KIS, NEN, WARRANTY, MAINTENANCE_SCHEME, VISIT_REPORT } = SpecificationType;
const ALL_TYPES = [KIS, NEN, WARRANTY, MAINTENANCE_SCHEME, VISIT_REPORT];
const { OPEN, IN_APPROVAL, APPROVED, REJECTED } = ApprovalStatus;
/**
 * Taken in turn along with STATES. As 7 and 5 share no factor, the same two entries meet again
 * only after 35 places. The last entry gives a specification without types.
 */
const TYPES = [[KIS, NEN], ALL_TYPES, [KIS], [WARRANTY, MAINTENANCE_SCHEME], [VISIT_REPORT], [NEN, WARRANTY], []];
const STATES = [OPEN, OPEN, IN_APPROVAL, APPROVED, REJECTED];
const MANY_SURFACES = 200;

/** By severity, for its first question. The first answer came without the extent, which follows from the condition. */
const ANSWERS = {
  [Nen2767DefectSeverity.MINOR]: { begin_score: 2 },
  [Nen2767DefectSeverity.MAJOR]: { begin_score: 3, begin_score_key: 'nenItems.form.scoreOption.considerably' },
  [Nen2767DefectSeverity.SERIOUS]: { begin_score: 1, begin_score_key: 'Accidental', comment: 'At the sills only.' },
};

export interface Specifier extends Submitter {
  count: number;
  projects: readonly NewRow[];
  /** The place of the one with very many surfaces: the second one, which is open and of all types. */
  largest?: number | null;
}

/** The specifications of one user in every state and of every type, with all that hangs on them. */
export function specifications(rows: NewRows, sets: SystemSet[], specifier: Specifier): void {
  const { owner: owner_id, manager, count, projects, largest = 1 } = specifier;
  for (let place = 0; place < count; place++) {
    // Places 0, 1 and 3 of each four take sets[1], and place 2 takes sets[0]. So there must be at
    // least two sets.
    const set = sets[place % 2 ? 1 : place % 4 ? 0 : 1];
    // What follows `common` replaces its types and state. The due date moves three days ahead with
    // each place, so place 4 is due in 12 days, while places 5, 11 and so on have none. Places 4,
    // 9 and so on have no version.
    const specification = rows.add('specifications', {
      ...common(rows, owner_id, projects[place % projects.length], set),
      name: `${String(projects[place % projects.length]['name']).split(',')[0]}, phase ${1 + Math.floor(place / 10)}`,
      type_ids: TYPES[place % TYPES.length].map(String),
      approval_status_id: STATES[place % STATES.length],
      requester_id: manager,
      date_due: place % 6 === 5 ? null : rows.time.day(-place * 3),
      version: place % 5 === 4 ? null : 2,
    });
    approvalSteps(rows, 'Specification', specification, manager, 'The photos of the façade are missing.');
    content(rows, set, specification, place === largest ? MANY_SURFACES : 0);
    pictures(rows, specification, place);
  }
}

/** One score of each specification is filled in; nobody has looked at the others yet. */
export function scoreCards(rows: NewRows): void {
  // Has to run once, after the last specification is made: a second run would add the cards again.
  const filledIn = new Set<unknown>();
  for (const score of rows.tables['specification_nen2767_scores']) {
    const { id, uuid, owner_id, specification_id, base_id } = score;
    if (filledIn.has(specification_id)) {
      // Only the first score of a specification keeps the counts that content gave it. The others
      // go back to zero and get no cards.
      Object.assign(score, { minor: 0, serious: 0, major: 0 });
      continue;
    }
    filledIn.add(specification_id);
    // A fresh copy for each specification, as the answers are used up below. Object.entries gives
    // the keys as text, so the severity is looked up as text too.
    const answers = new Map(Object.entries(ANSWERS));
    for (const item of rows.tables['nen2767_score_items'].filter((each) => each['base_id'] === base_id)) {
      const severity = String(item['classification_id']);
      rows.add('specification_nen_score_cards', {
        ...{ owner_id, specification_nen2767_score_id: id, specification_nen2767_score_uuid: uuid },
        ...{ nen2767_score_item_id: item.id, number: item['weight'], description: item['description'] },
        ...answers.get(severity),
      });
      // The next question of this severity finds no answer and gets a card without a score.
      answers.delete(severity);
    }
  }
}

/** What must not reach the device of the user: closed ones, those of the first version, those of a colleague. */
export function foreignSpecifications(
  rows: NewRows,
  [set]: SystemSet[],
  specifier: Specifier,
  colleague: number,
): void {
  // Drawn once, so the three rows share their values and differ only in name and in what keeps
  // them away. The one of the colleague still has the user as its creator.
  const common_ = common(rows, specifier.owner, specifier.projects[0], set);
  rows.add('specifications', { ...common_, name: 'Completed', is_open: 0, version: 2 });
  rows.add('specifications', { ...common_, name: 'Made with the first version', version: 1 });
  rows.add('specifications', { ...common_, name: 'Of a colleague', version: 2, owner_id: colleague });
}

/**
 * Each call draws two random numbers, so one call more or less changes what is drawn after it.
 */
const common = (rows: NewRows, owner_id: number, project: NewRow, set: SystemSet): RowValues => ({
  ...{ owner_id, created_by_id: owner_id, project_id: project.id, system_set_id: set.id, is_open: 1 },
  approval_status_id: OPEN,
  type_ids: [String(KIS)],
  total_paint_value: rows.random.between(2, 90) * 500,
  fillmora_pro_value: rows.random.between(0, 20) * 100,
  date_advise: rows.time.day(20),
  date_visit: rows.time.day(30),
  visit_notes: 'Scaffolding is possible on the street side only.',
  maintenance_start_year: Number(rows.time.day(0).slice(0, 4)),
  maintenance_number_of_years: 20,
});

function content(rows: NewRows, set: SystemSet, specification: NewRow, manySurfaces: number): void {
  const { id: specification_id, owner_id } = specification;
  const isNen = (specification['type_ids'] as string[]).includes(String(NEN));
  // About a third of the parts, shifted by the id so that neighbours differ: id 7 takes places 2,
  // 5 and 8, id 8 takes 1, 4 and 7.
  const chosen = set.parts.filter((_, i) => (i + specification_id) % 3 === 0);
  // A set of row objects, so a section that several chosen parts share is added once.
  const texts = new Set<NewRow>();
  for (const part of chosen) {
    const link = rows.add('specification_building_part', { owner_id, specification_id, building_part_id: part.id });
    // Rounded up, so the total can pass the number asked for: 200 over 6 parts gives 34 each, 204
    // in all. Zero means that a small number is drawn instead.
    const count = manySurfaces ? Math.ceil(manySurfaces / chosen.length) : rows.random.between(1, 3);
    for (let place = 0; place < count; place++) surface(rows, set, part, link, place);
    for (const section of set.sections.get(part.id)!.slice(0, 3)) texts.add(section);
  }
  for (const { id: section_id, section_group_id, name, description, sort_order: weight } of texts) {
    rows.add('specification_section', {
      ...{ owner_id, specification_id, section_id, section_group_id, description, weight },
      name: String(name).replace(/^- /, ''),
    });
  }
  if (!isNen) return;
  // One score for each different base among the chosen parts, not one for each part.
  for (const base_id of new Set(chosen.map((part) => part['base_id']))) {
    rows.add('specification_nen2767_scores', { owner_id, specification_id, base_id, minor: 2, serious: 1, major: 3 });
  }
}

function surface(rows: NewRows, set: SystemSet, part: NewRow, link: NewRow, place: number): void {
  // A part needs at least one system here, or the remainder by zero finds none and the row below
  // cannot be built.
  const systems = set.systems.get(part.id)!;
  const system = systems[place % systems.length];
  const start = Number(rows.time.day(0).slice(0, 4));
  // Place 5 is named "East side, floor 2". With today in 2024, the maintenance years are 2024,
  // 2029, 2034 and 2044.
  const row = rows.add('specification_surfaces', {
    owner_id: link['owner_id'],
    specification_building_part_uuid: link.uuid,
    name: `${['North', 'East', 'South', 'West'][place % 4]} side, floor ${1 + Math.floor(place / 4)}`,
    m2: rows.random.between(4, 80),
    painting_system_id: system.id,
    painting_system_name: system['name'],
    painting_system_description: system['description'],
    top_coat_name: system['top_coat_name'],
    warranty: system['warranty'],
    maintenance_years: JSON.stringify({ [start]: 'A', [start + 5]: 'C', [start + 10]: 'H', [start + 20]: ' ' }),
  });
  const specification_surface_uuid = row.uuid;
  // Even places take the first treatment and odd ones the second. Where a part has only one, its
  // odd places go without.
  const treatment = set.preTreatments.get(part.id)![place % 2];
  if (treatment) {
    const { id: pre_treatment_id, name, description } = treatment;
    rows.add('specification_surface_pre_treatment', {
      ...{ owner_id: link['owner_id'], specification_surface_uuid, pre_treatment_id, name, description },
    });
  }
  // Only the first two surfaces of a part get photos, two each. Otherwise 204 surfaces would bring
  // 408 attachments.
  if (place > 1) return;
  for (const weight of [1, 2]) {
    attach(rows, row, SpecificationAttachmentType.SPECIFICATION_SURFACE_PHOTO, [
      { caption: `Photo ${weight}` },
      { weight },
    ]);
  }
}

function pictures(rows: NewRows, specification: NewRow, place: number): void {
  const { SPECIFICATION_PHOTO, SPECIFICATION_CUSTOMER_LOGO, SPECIFICATION_REPORT } = SpecificationAttachmentType;
  if (place % 2 === 0) attach(rows, specification, SPECIFICATION_PHOTO);
  if (place % 3 === 0) attach(rows, specification, SPECIFICATION_CUSTOMER_LOGO);
  // Reports belong to the states after open, so an open specification ends here with at most a
  // photo and a logo.
  if (specification['approval_status_id'] === OPEN) return;
  attach(rows, specification, SPECIFICATION_REPORT, [{ format: 'docx' }, { version: 1 }]);
}

const attach = (rows: NewRows, record: NewRow, type_id: number, meta: object[] | null = null): NewRow =>
  rows.add('attachments', {
    owner_id: record['owner_id'],
    related_model_uuid: record.uuid,
    type_id,
    title: adviceNumber(record),
    meta,
  });

/** Under which number the customer knows a specification. */
export const adviceNumber = ({ id }: { id: number }): string => `ADV-${String(id).padStart(5, '0')}`;
