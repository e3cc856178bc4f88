/** Longitude first, latitude second, in degrees. */
export type LngLat = [longitude: number, latitude: number];

const { sin, cos, sqrt, abs, PI, atan2 } = Math;

/** The ellipsoid that the Chinese grids are based on: half the long axis in metres, and the eccentricity squared. */
const AXIS = 6378245;
const ECCENTRICITY = 0.006693421622965943;

/** The rectangle in which GCJ-02 differs from WGS-84. */
const isNearChina = ([lng, lat]: LngLat) => lng >= 72.004 && lng <= 137.8347 && lat >= 0.8293 && lat <= 55.8271;

/** A position as devices give it (WGS-84) on the grid of Chinese maps (GCJ-02); elsewhere it stays as it is. */
export function wgs84ToGcj02(position: LngLat): LngLat {
  if (!isNearChina(position)) return position;
  const [lng, lat] = position;
  const x = lng - 105;
  const y = lat - 35;
  const root = sqrt(abs(x));
  const ripple = ((20 * sin(6 * x * PI) + 20 * sin(2 * x * PI)) * 2) / 3;
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * root +
    ripple +
    ((20 * sin(y * PI) + 40 * sin((y / 3) * PI)) * 2) / 3 +
    ((160 * sin((y / 12) * PI) + 320 * sin((y * PI) / 30)) * 2) / 3;
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * root +
    ripple +
    ((20 * sin(x * PI) + 40 * sin((x / 3) * PI)) * 2) / 3 +
    ((150 * sin((x / 12) * PI) + 300 * sin((x / 30) * PI)) * 2) / 3;
  const radians = (lat / 180) * PI;
  const curve = 1 - ECCENTRICITY * sin(radians) ** 2;
  return [
    lng + (east * 180) / ((AXIS / sqrt(curve)) * cos(radians) * PI),
    lat + (north * 180) / (((AXIS * (1 - ECCENTRICITY)) / (curve * sqrt(curve))) * PI),
  ];
}

/** From the grid of Chinese maps to the one of the Baidu maps (BD-09). */
export function gcj02ToBd09([lng, lat]: LngLat): LngLat {
  const length = sqrt(lng * lng + lat * lat) + 0.00002 * sin((lat * PI * 3000) / 180);
  const angle = atan2(lat, lng) + 0.000003 * cos((lng * PI * 3000) / 180);
  return [length * cos(angle) + 0.0065, length * sin(angle) + 0.006];
}
