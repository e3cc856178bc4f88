import { expect, it } from 'vitest';
import { HttpFailure } from '../platform/native-http';
import { PartFailures } from './part-failures';

const UUIDS = Array.from({ length: 12 }, (_, i) => `${i}`);

/** Sends the parts side by side; the named one meets a status. The later a part, the sooner it is done. */
async function send(failing: string, status: number) {
  const begun: string[] = [];
  const done: string[] = [];
  const failures = new PartFailures();
  const sending = failures.attemptSideBySide(UUIDS, async (uuid) => {
    begun.push(uuid);
    await new Promise((resolve) => setTimeout(resolve, 12 - Number(uuid)));
    done.push(uuid);
    if (uuid === failing || (status < 0 && done.includes(failing))) throw new HttpFailure(status, '', uuid);
  });
  const error = await sending.catch((error: unknown) => error);
  return { begun, done, error, failures };
}

it('sends all parts but the refused one, each once, and tells of it at the end', async () => {
  const { begun, done, error, failures } = await send('2', 422);
  expect([begun, [...done].sort((a, b) => Number(a) - Number(b)), error]).toEqual([UUIDS, UUIDS, undefined]);
  expect(() => failures.tell()).toThrow('HTTP 422');
});

it('ends with a lost connection, but only when nothing is on its way any more', async () => {
  const { begun, done, error } = await send('2', -1);
  expect(error).toMatchObject({ status: -1 });
  expect(begun.length).toBeLessThan(UUIDS.length);
  expect([...done].sort()).toEqual([...begun].sort());
});
