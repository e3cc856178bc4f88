import { provideForJourneys } from './chromium';

try {
  console.log(provideForJourneys());
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
