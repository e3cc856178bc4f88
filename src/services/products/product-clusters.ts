import { AccountLocalSegmentation, AccountSalesRegion } from '../../database/entities/accounts/account';

/** The product clusters whose availability is checked in stores, by their number from 1. */
const CLUSTERS: { name: string; pictureTitle?: string }[] = [
  { name: 'Exterior Emulsion' },
  { name: 'Interior Emulsion', pictureTitle: 'Interior Emulsion Matt' },
  { name: 'Premium Exterior Emulsion' },
  { name: 'Premium Interior Emulsion' },
  { name: 'Cement Primer', pictureTitle: 'Exterior Cement Primer' },
  { name: 'Wall Putty', pictureTitle: 'White Wall Putty' },
  { name: 'Wood Primer' },
  { name: 'Metal Primer' },
  { name: 'Gloss Enamel' },
  { name: 'Satin Enamel' },
  { name: 'Acrylic Distemper' },
  { name: 'Waterproof Coating' },
  { name: 'Wood Varnish' },
  { name: 'Economy Emulsion', pictureTitle: 'Economy Interior Emulsion' },
  { name: 'Textured Finish' },
];

export const PRODUCT_CLUSTER_NAMES = CLUSTERS.map(({ name }) => name);

/** The file in the folder of cluster pictures; the back end may know clusters that have none. */
export function clusterPicture(name: string): string | undefined {
  const place = PRODUCT_CLUSTER_NAMES.indexOf(name);
  return place < 0 ? undefined : `${place + 1}.${CLUSTERS[place].pictureTitle ?? name}.jpg`;
}

const { B1, CORVEX_POINT, GOLD, PLATINUM } = AccountLocalSegmentation;

/** The numbers of the clusters that a store of each region should have, in the order in which they are asked for. */
const REGIONS: Record<AccountSalesRegion, number[]> = {
  [AccountSalesRegion.DELHI_AND_RAJASTHAN]: [14, 2, 7, 10, 11],
  [AccountSalesRegion.GUJARAT_AND_APT]: [12, 2, 10, 11, 6],
  [AccountSalesRegion.KARNATAKA_AND_KERALA]: [12, 10, 8, 6, 4],
  [AccountSalesRegion.KOLKATA_AND_NENB]: [9, 2, 14, 11, 6],
  [AccountSalesRegion.MAHARASHTRA_AND_GOA]: [12, 2, 10, 11, 6],
  [AccountSalesRegion.MPCGO]: [9, 2, 10, 11, 6],
  [AccountSalesRegion.ROBBJ]: [1, 6, 9, 14, 5],
  [AccountSalesRegion.TAMIL_NADU]: [3, 12, 2, 6, 4],
  [AccountSalesRegion.UP_UNITED]: [1, 2, 9, 15, 11],
  [AccountSalesRegion.UPPER_NORTH]: [9, 12, 2, 6, 13],
};

/** Where better stores should have others. */
const BETTER_STORES: { region: AccountSalesRegion; segments: number[]; clusters: number[] }[] = [
  { region: AccountSalesRegion.KARNATAKA_AND_KERALA, segments: [B1, GOLD, PLATINUM], clusters: [3, 12, 8, 10, 6] },
  { region: AccountSalesRegion.TAMIL_NADU, segments: [B1, CORVEX_POINT, GOLD, PLATINUM], clusters: [3, 12, 8, 6, 4] },
];

/** The names of the clusters that are checked at an account; none outside these regions. */
export function clustersToCheck(region: number | null, segment: number | null): string[] {
  const better = BETTER_STORES.find((each) => each.region === region && each.segments.includes(segment ?? 0));
  const numbers = better?.clusters ?? REGIONS[region as AccountSalesRegion] ?? [];
  return numbers.map((number) => CLUSTERS[number - 1].name);
}
