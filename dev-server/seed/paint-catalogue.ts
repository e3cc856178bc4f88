/*
 * Fills the tables of the painting catalogue and returns, for each of two system sets, what can be
 * chosen per building part. Defects, products and filters are added once and shared; parts, texts,
 * pre-treatments and systems are made anew for each set. Within a set the parts and texts come
 * first, since the painting systems and link tables refer to their ids. The choices follow from
 * places and remainders rather than from chance, so every part differs from its neighbours in a
 * repeatable way.
 */
import { Nen2767DefectSeverity } from '../../src/database/entities/specifications/nen2767-score-item';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';

const [WOOD, STEEL, CONCRETE, MASONRY, PLASTER, PLASTIC] = [2310001, 2310002, 2310003, 2310004, 2310005, 2310006];
const BASES = [WOOD, STEEL, CONCRETE, MASONRY, PLASTER, PLASTIC];

/** Code, name, base and whether it is inside. The first has many painting systems, the last no pre-treatment. */
const BUILDING_PARTS: [string, string, number, boolean][] = [
  ['KOZ', 'Window frames', WOOD, false],
  ['DEU', 'Doors', WOOD, false],
  ['BOE', 'Fascia boards', WOOD, false],
  ['TRP', 'Stair rails', STEEL, true],
  ['BAL', 'Balcony railings', STEEL, false],
  ['GEV', 'Façades', MASONRY, false],
  ['KOL', 'Columns', CONCRETE, false],
  ['PLA', 'Ceilings', PLASTER, true],
  ['WAN', 'Interior walls', PLASTER, true],
  ['DAK', 'Dormers', PLASTIC, false],
];
/**
 * Only the first part gets this many; the others get three to five.
 */
const MANY_SYSTEMS = 25;
/** A part for which a long list of texts applies. */
const WHOLE_BUILDING = 'Whole building';
/**
 * All of these hang on one extra part, which exists in the second set only.
 */
const STANDARD_TEXTS = 1000;

/**
 * A constant because the code decides twice below: such texts get a plain description and are not
 * handed on to parts or systems.
 */
const REMARKS = 'RM';
/**
 * The codes 'AL', 'SV' and 'VB' are also tested by name further down, and 'VB' needs at least two
 * texts for the relation between them. Renaming a group means changing those tests too.
 */
const GROUPS: [string, string, string[]][] = [
  ['AL', 'General', ['Scope of the work', 'Standards that apply', 'Order of the work', 'Planning with the residents']],
  ['VB', 'Preparation', ['Wash with ammonia', 'Sand sound layers', 'Remove loose paint', 'Repair wood rot', 'Fill cracks']],
  ['SV', 'Painting', ['Prime bare spots', 'First coat', 'Finishing coat', 'Seal end grain']],
  ['VE', 'Safety', ['Scaffolding', 'Protect floors and plants', 'Remove waste every day']],
  [REMARKS, 'Remarks', ['Damage by moisture', 'Flaking &amp; chalking', 'Frames are out of square', 'Not reachable without a lift']],
]; // prettier-ignore

const PRODUCTS = [
  'Primer Aqua',
  'Primer Rapid',
  'Gloss Aqua',
  'Gloss Classic',
  'Satin Aqua',
  'Façade Silicate',
  'Filler 2K',
];
const PRE_TREATMENTS: [string, string][] = [
  ['V1', 'Clean'],
  ['V2', 'Clean and sand'],
  ['V3', 'Remove loose parts'],
  ['V10', 'Strip to the bare ground'],
];
/** The last option fits no painting system. */
const FILTERS: [string, string[]][] = [
  ['Gloss', ['Matt', 'High gloss']],
  ['Kind of paint', ['Waterborne', 'High solid']],
];
/**
 * The order counts: it gives the weights, from 1 for 'Dirt and algae' to 6 for 'Loose joints'.
 */
const DEFECTS: [Nen2767DefectSeverity, string[]][] = [
  [Nen2767DefectSeverity.MINOR, ['Dirt and algae', 'Loss of gloss']],
  [Nen2767DefectSeverity.MAJOR, ['Flaking', 'Cracks in the paint']],
  [Nen2767DefectSeverity.SERIOUS, ['Damage of the ground', 'Loose joints']],
];

/** What the catalogue offers for one system set. */
export interface SystemSet {
  id: number;
  /**
   * The part for the whole building is not among these, as it is added to the tables later and on
   * its own.
   */
  parts: NewRow[];
  /** By the id of the building part. */
  sections: Map<number, NewRow[]>;
  /**
   * Painting systems by the id of the building part.
   */
  systems: Map<number, NewRow[]>;
  /**
   * Has an entry for every part in the list above; that of the last part is empty.
   */
  preTreatments: Map<number, NewRow[]>;
}

/** Building parts, texts, painting systems and what ties them, for both system sets. */
export function paintCatalogue(rows: NewRows): SystemSet[] {
  // Each of the six bases gets all six defects, so 36 rows, and the weights start at 1 again for
  // each base.
  for (const base_id of BASES) {
    const items = DEFECTS.flatMap(([classification_id, texts]) => texts.map((text) => ({ classification_id, text })));
    for (const [place, { classification_id, text }] of items.entries()) {
      rows.add('nen2767_score_items', { classification_id, base_id, description: text, weight: place + 1 });
    }
  }
  // The order matters to the systems: the first two serve as primers and the next three as top
  // coats. The last two are in no system.
  const products = PRODUCTS.map((name, place) =>
    rows.add('paintspec_products', {
      code: `P${100 + place}`,
      name,
      thinning_agent: name.includes('Aqua') ? 'Water' : 'Thinner M600',
      thinning_ratio: '0-5%',
      dft: `${30 + place * 5} µm`,
      wft: `${80 + place * 10} µm`,
    }),
  );
  // The options come out as one flat list in the order of the filters. Both the cut below and the
  // choice per system go by place in that list.
  const options = FILTERS.flatMap(([name, texts]) => {
    const filter = rows.add('painting_system_filters', { code: name.slice(0, 2).toUpperCase(), name });
    return texts.map((text) =>
      rows.add('painting_system_filter_options', {
        painting_system_filter_id: filter.id,
        code: text.slice(0, 2).toUpperCase(),
        name: text,
      }),
    );
  });
  // Cutting off the last option, 'High solid', is what keeps it without a painting system,
  // although its row exists.
  return [1, 2].map((id) => systemSet(rows, id, products, options.slice(0, -1)));
}

function systemSet(rows: NewRows, system_set_id: number, products: NewRow[], options: NewRow[]): SystemSet {
  // Weights go up by ten, from 10 to 100, which leaves the extra part with weight 500 behind them.
  const parts = BUILDING_PARTS.map(([code, name, base_id, is_inside], place) =>
    rows.add('building_parts', {
      ...{ system_set_id, base_id, code, name, weight: (place + 1) * 10 },
      ...{ is_inside: is_inside ? 1 : 0, is_new: 0 },
    }),
  );
  const texts = sections(rows, system_set_id);
  // The maps start empty and are filled part by part in the loop below.
  const set: SystemSet = {
    id: system_set_id,
    parts,
    sections: new Map(),
    systems: new Map(),
    preTreatments: new Map(),
  };
  const treatments = PRE_TREATMENTS.map(([code, name]) =>
    rows.add('pre_treatments', {
      ...{ code, name, system_set_id, active: 1 },
      description: `<p>${name}, then remove the dust.</p>`,
    }),
  );
  for (const [place, part] of parts.entries()) {
    const building_part_id = part.id;
    // Leaves out every third text, starting at another one for each part: the first part misses
    // texts 0, 3 and 6, the second 2, 5 and 8.
    const own = texts.filter((_, i) => (i + place) % 3);
    // Links are written for inactive texts as well, while the returned set holds only the active
    // ones. The tables thus have links that a reader must filter.
    for (const section of own) rows.add('building_part_section', { building_part_id, section_id: section.id });
    set.sections.set(
      part.id,
      own.filter((section) => section['active']),
    );
    // Place 1 gives four systems, place 2 five and place 3 three.
    const count = place ? 3 + (place % 3) : MANY_SYSTEMS;
    // The systems draw on all texts of the set, not just on those of the part.
    const systems = Array.from({ length: count }, (_, i) => paintingSystem(rows, part, i, texts, products, options));
    set.systems.set(part.id, systems);
    // Every part but the last misses one of the four treatments: the first 'V1', the second 'V10'.
    const given = place === parts.length - 1 ? [] : treatments.filter((_, i) => (i + place) % 4);
    for (const each of given) rows.add('building_part_pre_treatment', { building_part_id, pre_treatment_id: each.id });
    set.preTreatments.set(part.id, given);
  }
  // The set with id 1 stays small.
  if (system_set_id === 2) standardTexts(rows, system_set_id);
  return set;
}

/** Some are inactive, share a code, have none, or bring a related one along. */
function sections(rows: NewRows, system_set_id: number): NewRow[] {
  const texts: NewRow[] = [];
  for (const [place, [group, heading, names]] of GROUPS.entries()) {
    const { id: section_group_id } = rows.add('section_groups', {
      ...{ system_set_id, code: group, name: heading, active: 1, sort_order: place + 1 },
      used_for_painting_systems: group === 'SV' ? 1 : 0,
    });
    for (const [i, name] of names.entries()) {
      // The fourth general text is inactive, and the second text of each group has a dash before
      // its name.
      const section = rows.add('sections', {
        ...{ system_set_id, section_group_id, sort_order: (i + 1) * 10, active: i === 3 && group === 'AL' ? 0 : 1 },
        code: `${group}${i + 1}`,
        name: i === 1 ? `- ${name}` : name,
        description: group === REMARKS ? `<p>${name}</p>` : textOf(name),
      });
      // Remarks are stored in their table but not returned, so no part or painting system is
      // linked to them.
      if (group !== REMARKS) texts.push(section);
    }
  }
  // These are 'VB1' and 'VB2'. Setting the relation afterwards still reaches the table, because
  // the rows in this list are the stored objects.
  const [first, second] = texts.filter(({ code }) => String(code).startsWith('VB'));
  first['related_id'] = second.id;
  // The three extra texts join the preparation group. The first repeats the code 'VB1' and two
  // have none, so a code cannot serve as a key for a text.
  const more = { system_set_id, section_group_id: first['section_group_id'], active: 1 };
  texts.push(
    rows.add('sections', { ...more, code: first['code'], name: 'Wash with ammonia (older text)', sort_order: 90 }),
    rows.add('sections', { ...more, code: null, name: 'Text without a code', sort_order: 91 }),
    rows.add('sections', { ...more, code: null, name: 'Another one without a code', sort_order: 92 }),
  );
  return texts;
}

/**
 * The name goes into the markup as it is, so a special character in it must already be written as
 * an entity.
 */
const textOf = (name: string) =>
  `<p style="text-align: center"><strong>${name}</strong></p><p>The painter does this before the next coat.</p>` +
  '<ul><li>Work in dry weather</li><li>Keep to the data sheet</li></ul>';

function paintingSystem(
  rows: NewRows,
  part: NewRow,
  place: number,
  texts: NewRow[],
  products: NewRow[],
  options: NewRow[],
): NewRow {
  // Cycles through products 2, 3 and 4: the system at place 4 gets 'Gloss Classic'.
  const top = products[2 + (place % 3)];
  // The code joins that of the part and a number of two digits, such as 'KOZ01'. Both sets produce
  // the same codes, so only together with the set does a code point to one system.
  const system = rows.add('painting_systems', {
    system_set_id: part['system_set_id'],
    code: `${part['code']}${String(place + 1).padStart(2, '0')}`,
    name: `${top['name']} on ${String(part['name']).toLowerCase()}, ${place + 1}`,
    top_coat_name: top['name'],
    description: `<p>Two coats of ${top['name']} on a primer.</p>`,
    maintenance_base: place % 2,
    maintenance_check: 3 + (place % 3),
    maintenance_repaint: 6 + (place % 4),
    warranty: 5 + (place % 6),
    active: 1,
    sort_order: place + 1,
  });
  const painting_system_id = system.id;
  rows.add('building_part_painting_system', { building_part_id: part.id, painting_system_id });
  // Three layers: a primer that alternates between the first two products, then the top coat
  // twice. Their costs are 2.5, 3.5 and 4.5.
  for (const [i, product] of [products[place % 2], top, top].entries()) {
    const layer = rows.add('painting_system_layers', {
      ...{ name: ['Primer', 'First coat', 'Finishing coat'][i], paintspec_product_id: product.id, sort_order: i + 1 },
      ...{ m2_per_liter: 12, number_of_layers: 1, cost: 2.5 + i, area: 1 },
    });
    rows.add('painting_system_painting_system_layer', { painting_system_id, painting_system_layer_id: layer.id });
    // Each layer brings one text, the next in the list, which wraps around at its end. With 19
    // texts, the last layer of the system at place 24 takes the one at index 7.
    rows.add('painting_system_section', {
      ...{ painting_system_id, painting_system_layer_id: layer.id, paintspec_product_id: product.id },
      ...{ section_id: texts[(place + i) % texts.length].id, weight: i + 1, number_of_coats: 1 },
    });
  }
  // Of the three options passed in, 'Waterborne' is always kept. The other two alternate: an even
  // place gets 'High gloss' and an odd one 'Matt', so a system has just one kind of gloss.
  const fitting = options.filter((_, i) => (i + place) % 2 || i === 2);
  for (const { id: painting_system_filter_option_id } of fitting) {
    rows.add('paint_sys_paint_sys_filter_opt', { painting_system_id, painting_system_filter_option_id });
  }
  return system;
}

/**
 * Adds a part, a group and the long list to the tables only; the returned set does not mention
 * them.
 */
function standardTexts(rows: NewRows, system_set_id: number): void {
  const part = rows.add('building_parts', {
    ...{ system_set_id, base_id: MASONRY, code: 'GEB', name: WHOLE_BUILDING, weight: 500, is_inside: 0, is_new: 0 },
  });
  const group = rows.add('section_groups', {
    ...{ system_set_id, code: 'ST', name: 'Standard texts', active: 1, sort_order: 50 },
  });
  // Counts from 1 so that the code, name and sort order show the same number, from 'ST1' to
  // 'ST1000'.
  for (let place = 1; place <= STANDARD_TEXTS; place++) {
    const name = `Standard text ${place}`;
    const section = rows.add('sections', {
      ...{ system_set_id, section_group_id: group.id, code: `ST${place}`, name, active: 1, sort_order: place },
      description: textOf(name),
    });
    rows.add('building_part_section', { building_part_id: part.id, section_id: section.id });
  }
}
