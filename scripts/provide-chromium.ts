import { provideChromium } from './chromium';

try {
  console.log(provideChromium());
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
