/*
 * Makes one or two address rows for a site that `accounts` produced. The first lies in the
 * account's own city and is also written into the account row passed in, so the caller's object
 * changes. A second one may lie in any city of the region, the same one included. Ids count up
 * from `firstId`, so a caller has to leave room for two.
 */
import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import { phone, type NewRow, type Site } from './accounts';
import type { Random } from './random';
import type { SeedTime } from './seed-time';

/** One main address for an account, and sometimes one more for deliveries. Writes the main one into the account too. */
export function addresses(
  random: Random,
  time: SeedTime,
  { account, region, city: home }: Site,
  firstId: number,
): NewRow[] {
  const count = random.chance(0.1) ? 2 : 1;
  return Array.from({ length: count }, (_, place) => {
    const [city, postal, latitude, longitude] = place === 0 ? home : random.pick(region.cities);
    const street = random.pick(region.streets);
    const housenumber = String(random.between(1, 240));
    // In the region's pattern "?" becomes a digit and "$" a capital letter, each drawn anew, and
    // other signs stay. With the city's "10" and the pattern "?? $$", the result could be "1023
    // AB".
    const postalcode =
      postal + region.postalcode.replace(/[?$]/g, (sign) => (sign === '?' ? random.digits(1) : letter(random)));
    const address = `${street} ${housenumber}, ${postalcode} ${city}`;
    // Moves a coordinate by at most 1/24 of a degree either way, so that addresses in one city do
    // not share a point. The result is text with six decimals.
    const near = (degrees: number) => (degrees + (random.next() - 0.5) / 12).toFixed(6);
    const [lat, lon] = [near(latitude), near(longitude)];
    if (place === 0) {
      account['primary_address'] = address;
      account['primary_address_lat'] = lat;
      account['primary_address_lon'] = lon;
    }
    return {
      id: firstId + place,
      uuid: random.uuid(),
      ...time.written(random.between(1, 1200)),
      owner_id: account['owner_id'],
      account_id: account.id,
      street,
      housenumber,
      approval_status_id: ApprovalStatus.APPROVED,
      postalcode,
      city,
      country_id: region.country,
      province: region.province,
      main_address: place === 0 ? 1 : 0,
      lat,
      lon,
      phone: phone(random, region),
      type_id: place === 0 ? 230001 : 230002,
      address,
      region_of_sales_id: account['region_of_sales_id'],
    };
  });
}

const letter = (random: Random) => String.fromCharCode(random.between(65, 90));
