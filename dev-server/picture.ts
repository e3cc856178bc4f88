import { crc32, deflateSync } from 'node:zlib';

const [WIDTH, HEIGHT] = [800, 600];
const WALLS = [[196, 92, 62], [222, 205, 170], [138, 156, 142], [236, 236, 228], [120, 134, 168]]; // prettier-ignore
const [GROUND, GROUND_EDGE] = [[232, 236, 228], [210, 216, 206]]; // prettier-ignore
const [SKY, GRASS, ROOF, GLASS] = [[176, 212, 236], [126, 166, 92], [94, 70, 66], [70, 92, 116]]; // prettier-ignore

/** A PNG file of a house, in one of several colours and with more or fewer windows. */
export function picture(kind: number): Uint8Array<ArrayBuffer> {
  const wall = WALLS[kind % WALLS.length];
  const windows = 3 + (kind % 3);
  return png(WIDTH, HEIGHT, (x, y) => colourAt(x, y, wall, windows));
}

/** A square of a street map: plain ground, with an edge that shows where it ends. */
export const mapTile = (): Uint8Array<ArrayBuffer> => png(256, 256, (x, y) => (x && y ? GROUND : GROUND_EDGE));

function png(width: number, height: number, colour: (x: number, y: number) => number[]): Uint8Array<ArrayBuffer> {
  const lines = Buffer.alloc(height * (width * 3 + 1));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) lines.set(colour(x, y), y * (width * 3 + 1) + 1 + x * 3);
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  const parts = [chunk('IHDR', header), chunk('IDAT', deflateSync(lines)), chunk('IEND', Buffer.alloc(0))];
  return new Uint8Array(Buffer.concat([signature, ...parts]));
}

function colourAt(x: number, y: number, wall: number[], windows: number): number[] {
  if (y > 500) return GRASS;
  if (y < 200) return Math.abs(x - 400) < (y - 80) * 2.5 ? ROOF : SKY;
  if (x < 120 || x > 680) return SKY;
  const place = ((x - 120) * windows) / 560;
  const isWindow = Math.abs((place % 1) - 0.5) < 0.25 && (y - 200) % 150 > 50 && (y - 200) % 150 < 120;
  return isWindow ? GLASS : wall;
}

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data]);
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  checksum.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, checksum]);
}
