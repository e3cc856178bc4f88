/*
 * Fills the product tables: groups and clusters once for all markets, then a price list, colours,
 * filters and products for each market. Parents are added before the rows that refer to them,
 * because the links use the ids that `rows.add` returns. The small tables below refer to one
 * another by position, and the place of a paint also decides its colours, store types and segment.
 * The catalogues returned hold the current price list and the products, in the order of `PAINTS`
 * and then of size.
 */
import { PRODUCT_CLUSTER_NAMES } from '../../src/services/products/product-clusters';
import type { NewRow } from './accounts';
import { MARKETS, type Market } from './markets';
import type { NewRows } from './new-rows';

/** Name, Hungarian name, place of the group, price of a litre in euro. */
const PAINTS: [string, string, number, number][] = [
  ['Satin Wall White', 'Selyemfényű fehér falfesték', 0, 9.5],
  ['Matt Ceiling White', 'Matt fehér mennyezetfesték', 0, 7.2],
  ['Kitchen & Bath', 'Konyha és fürdő', 0, 12.4],
  ['Façade Silicate', 'Szilikát homlokzatfesték', 1, 11.8],
  ['Façade Flex', 'Rugalmas homlokzatfesték', 1, 13.9],
  ['Wood Stain Oak', 'Tölgy pác', 2, 16.5],
  ['Garden Fence', 'Kerítésfesték', 2, 8.9],
  ['Window Gloss', 'Fényes ablakzománc', 3, 19.8],
  ['Radiator Enamel', 'Radiátorzománc', 3, 21.5],
  ['Metal Primer', 'Fémalapozó', 4, 15.2],
  ['Universal Primer', 'Univerzális alapozó', 4, 10.1],
  ['Roller Set', 'Hengerkészlet', 5, 6.5],
];
const SIZES = [1, 5, 10];
/**
 * `PAINTS` and `FILTERS` point into this list by index, so a new group belongs at the end. Index
 * 5, the tools, is special: its products have no sizes.
 */
const GROUPS = ['Interior walls', 'Exterior walls', 'Wood care', 'Enamels', 'Primers', 'Tools'];
const COLOURS = ['White', 'Ivory', 'Light grey', 'Terracotta', 'Sky blue', 'Moss green'];
/** Root filters with the filters below them; the leaves hold the places of the groups. */
const FILTERS: [string, [string, number[]][]][] = [
  ['Surface', [['Walls and ceilings', [0, 1]], ['Wood', [2, 3]], ['Metal', [3, 4]]]], // prettier-ignore
  ['Place', [['Indoors', [0, 3, 5]], ['Outdoors', [1, 2, 4]]]], // prettier-ignore
];

/** What a market sells: its price list and its products. */
export interface Catalogue extends Market {
  pricelist: NewRow;
  products: NewRow[];
}

export function catalogues(rows: NewRows): Catalogue[] {
  // `time.day` counts back, so this runs from 400 days ago to 400 days ahead.
  const [from, to] = [rows.time.day(400), rows.time.day(-400)];
  const valid = { valid_from: from, valid_to: to };
  // Divided into those below. By itself it has no products, so nobody can choose it any more.
  const paint = rows.add('product_groups', {
    valid_from: '2016-01-01',
    valid_to: from,
    parent_id: 0,
    groupid: 'PAINT',
    type_id: 1,
    name: 'All paints',
  });
  const groups = GROUPS.map((name, place) =>
    rows.add('product_groups', { ...valid, parent_id: paint.id, groupid: `PG${place + 1}`, type_id: 1, name }),
  );
  for (const [place, name] of PRODUCT_CLUSTER_NAMES.entries()) {
    rows.add('product_clusters', { name, code: `CL${String(place + 1).padStart(2, '0')}`, active: 1 });
  }
  // Last year's list, so that the validity shows.
  rows.add('pricelists', {
    ...pricelistOf(MARKETS[0]),
    name: 'Retail last year',
    valid_from: '2016-01-01',
    valid_to: from,
  });
  return MARKETS.map((market) => catalogue(rows, market, groups, valid));
}

function catalogue(rows: NewRows, market: Market, groups: NewRow[], valid: object): Catalogue {
  const { region, owner: owner_id, currency, rate } = market;
  const country_id = region.country;
  const pricelist = rows.add('pricelists', { ...valid, ...pricelistOf(market), name: `Retail ${region.province}` });
  const colours = COLOURS.map((name) => rows.add('product_colors', { ...valid, owner_id, name, country_id }));
  const leaves = filters(rows, { ...valid, owner_id, country_id });

  // Eleven paints in three sizes and one tool make 34 products. The tool has volume 0, which
  // leaves the litres out of its name and counts as 1 in its price.
  const products = PAINTS.flatMap(([name, native_name, group, litre], place) =>
    (group === 5 ? [0] : SIZES).map((volume) => {
      // Sizes above one litre are ten percent cheaper per litre: at a rate of 1, "Satin Wall
      // White" costs 9.50, 42.75 and 85.50 for 1, 5 and 10 litres. The cost price is 55 percent of
      // the full litre price without that discount, so 52.25 for 10 litres.
      const product = rows.add('products', {
        ...valid,
        owner_id,
        name: volume ? `${name} ${volume} L` : name,
        native_name: currency === 'HUF' ? native_name : null,
        description: `${GROUPS[group]}: ${name}`,
        external_id: `${region.vat}${1000 + place * 10 + volume}`,
        listprice: round(litre * rate * (volume || 1) * (volume > 1 ? 0.9 : 1)),
        listprice_currency: currency,
        costprice: round(litre * rate * (volume || 1) * 0.55),
        costprice_currency: currency,
        pricelist_id: pricelist.id,
        status_id: 160001,
        volume,
        product_group_id: groups[group].id,
        pack_size: volume === 10 ? 1 : volume === 5 ? 2 : 6,
        user_discount_allowed: 1,
        segment_id: 410007 + ((place * 3) % 12),
        ean_number: `59${rows.random.digits(11)}`,
        sap_vmsta: place % 5 === 0 ? 'ZS' : null,
        is_benefit: 0,
      });
      const product_id = product.id;
      rows.add('product_product_groups', { product_id, product_group_id: groups[group].id });
      // A group can be under several leaves: enamels, group 3, are found under "Wood", "Metal" and
      // "Indoors" and get three rows.
      for (const leaf of leaves.filter(({ groups: places }) => places.includes(group))) {
        rows.add('product_product_filters', { ...valid, owner_id, product_id, product_filter_id: leaf.id });
      }
      // None, one that is taken by itself, or several to choose from.
      for (const colour of colours.slice(0, [0, 1, 4][place % 3])) {
        // Depends on the paint and not on the size: the paint at place 0 has no colours, place 1
        // has White alone, and place 2 has the first four.
        rows.add('product_product_colors', { ...valid, owner_id, product_id, product_color_id: colour.id });
      }
      for (let type = 0; type < 5; type++) {
        // Skips a store type when type and place add up to a multiple of 4, so that shops differ
        // in what they are offered: place 0 lacks 950001 and 950005, place 1 lacks only 950004.
        if ((type + place) % 4) rows.add('product_store_types', { product_id, store_type_id: 950001 + type });
      }
      return product;
    }),
  );
  return { ...market, pricelist, products };
}

/**
 * Adds roots and leaves but returns only the leaves, since products are linked to those alone. The
 * groups stay in memory for that link and are not written to the filter rows.
 */
function filters(rows: NewRows, shared: object): { id: number; groups: number[] }[] {
  return FILTERS.flatMap(([root, below]) => {
    // A `parent_id` of 0 marks a root.
    const { id: parent_id } = rows.add('product_filters', { ...shared, name: root, code: code(root), parent_id: 0 });
    return below.map(([name, groups]) => ({
      id: rows.add('product_filters', { ...shared, name, code: code(name), parent_id }).id,
      groups,
    }));
  });
}

/**
 * The columns that the current and last year's price list have in common. Name and validity come
 * from the caller.
 */
const pricelistOf = ({ region, segment }: Market) => ({
  status_id: 170001,
  country_id: region.country,
  type_id: segment,
  currency_id: region.currency,
});

/**
 * "Walls and ceilings" becomes "WALLS_AND_CEILINGS".
 */
const code = (name: string) => name.toUpperCase().replaceAll(' ', '_');

/**
 * Rounds to two decimals, whatever the currency.
 */
export const round = (price: number) => Math.round(price * 100) / 100;
