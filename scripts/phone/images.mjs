import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { tsImport } from 'tsx/esm/api';

export const COLOUR = '#0078b9';
const PICTURE = /(ic_launcher|AppIcon|splash)[^/\\]*\.png$/;
/** The colour fans of the app's icon, in a square of 48. */
const FANS = `<g transform="translate(24 36)" fill="#fff">
  ${[-32, 0, 32].map((turn, i) => `<rect x="-5.5" y="-24" width="11" height="28" rx="3" opacity="${0.5 + i / 4}" transform="rotate(${turn})"/>`).join('')}
  <circle r="2" cy="-1.5" fill="${COLOUR}"/></g>`;

/** Draws the app's icon and splash screen anew in place of each picture of a native project, in its size. */
export async function drawImages(folder) {
  const { provideChromium, CHROMIUM_ARGS } = await tsImport('../chromium.ts', import.meta.url);
  const browser = await chromium.launch({ executablePath: provideChromium(), args: CHROMIUM_ARGS });
  try {
    const page = await browser.newPage();
    const pictures = readdirSync(folder, { recursive: true }).filter((name) => PICTURE.test(name));
    for (const name of pictures) {
      const path = join(folder, name);
      const header = readFileSync(path);
      const [width, height] = [header.readUInt32BE(16), header.readUInt32BE(20)];
      await page.setViewportSize({ width, height });
      await page.setContent(drawing(name, Math.min(width, height)));
      await page.screenshot({ path, omitBackground: true });
    }
  } finally {
    await browser.close();
  }
}

function drawing(name, size) {
  const isFront = name.includes('foreground');
  // The system cuts its own shape out of an icon; a splash screen shows the picture small.
  const share = name.includes('splash') ? 0.25 : isFront ? 0.5 : 0.8;
  const radius = name.includes('round') ? '50%' : name.includes('ic_launcher') && !isFront ? '20%' : '0';
  const svg = `<svg viewBox="0 0 48 48" width="${size * share}" height="${size * share}">${FANS}</svg>`;
  const background = isFront ? 'transparent' : COLOUR;
  return `<body style="margin:0"><div style="height:100vh;display:grid;place-items:center;border-radius:${radius};background:${background}">${svg}`;
}
