import { ProductSegment } from '../../src/database/entities/products/product';
import { HUNGARY, INDIA, NETHERLANDS, type Region } from './regions';

/** A country with a price list of its own. */
export interface Market {
  region: Region;
  /** Whose catalogue it is: the back end finds a product's country through its owner. */
  owner: number;
  currency: string;
  /** Prices in euro times this. */
  rate: number;
  segment: number;
}

/** Price lists of the coatings edition have no segment that the app knows. */
const COATINGS_SEGMENT = 180001;

export const MARKETS: Market[] = [
  { region: HUNGARY, owner: 1011, currency: 'HUF', rate: 390, segment: ProductSegment.SFA_APP },
  { region: INDIA, owner: 1022, currency: 'INR', rate: 90, segment: ProductSegment.SFA_APP },
  { region: NETHERLANDS, owner: 1001, currency: 'EUR', rate: 1, segment: COATINGS_SEGMENT },
];
