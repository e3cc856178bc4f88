import type { GeolocationService, Place } from '../../core/geolocation.service';
import type { Account } from '../../database/entities/accounts/account';
import type { MapPoint } from '../../platform/map-frame';

type Located = Pick<Account, 'address_lat' | 'address_lon' | 'address_cn_lat' | 'address_cn_lon'>;

/** Where the main address of an account lies, on both grids as far as they are known. */
export const placeOf = ({ address_lat, address_lon, address_cn_lat, address_cn_lon }: Located): Place => ({
  lat: address_lat,
  lon: address_lon,
  cn_lat: address_cn_lat,
  cn_lon: address_cn_lon,
});

/** The point of the account on the map's own grid: the common one lies up to a kilometre beside it. */
export function mapPoint(account: Located, geolocation: GeolocationService): MapPoint | null {
  const { lat, lon, cn_lat, cn_lon } = placeOf(account);
  if (cn_lat && cn_lon) return { lat: Number(cn_lat), lng: Number(cn_lon) };
  if (!lat || !lon) return null;
  const { cn_coords } = geolocation.getCnPosition({ coords: { latitude: Number(lat), longitude: Number(lon) } });
  return cn_coords ? { lat: cn_coords.cn_lat, lng: cn_coords.cn_lon } : null;
}
