import { beforeEach, describe, expect, it } from 'vitest';
import { createBackend, type Backend } from './backend';
import { callerOf, type Call } from './caller';
import { ConnectionLost, type Fault, type FaultKind } from './faults';

const address = { type_id: 230001, city: 'Breda' };

describe('faults', () => {
  let backend: Backend;
  let call: Call;

  beforeEach(() => {
    backend = createBackend({ empty: true });
    call = callerOf(backend, 'rep.sfa');
  });

  const isStored = () => backend.data.rows('addresses').length === 1;

  it.each<[FaultKind, boolean]>([
    ['offline', false],
    ['not-processed', false],
    ['answer-lost', true],
    ['timeout', true],
  ])('%s: no answer, stored: %s', async (kind, stored) => {
    backend.faults.add({ kind });
    await expect(call('PATCH addresses/u1', address)).rejects.toThrow(ConnectionLost);
    expect(isStored()).toBe(stored);
  });

  it.each<[FaultKind, number, boolean]>([
    [401, 401, false],
    [404, 404, false],
    [422, 422, false],
    [500, 500, false],
    [503, 503, false],
    ['error-record', 200, false],
    ['delay', 200, true],
  ])('%s: status %i, stored: %s', async (kind, status, stored) => {
    backend.faults.add({ kind, seconds: 0 });
    const answer = await call('PATCH addresses/u1', address);
    expect([answer.status, isStored(), 'data' in answer.body]).toEqual([status, stored, stored]);
  });

  it('answers with the page of a guest network, or with half a body', async () => {
    backend.faults.add({ kind: 'html', times: 1 });
    backend.faults.add({ kind: 'cut-off' });
    expect(await call('PATCH addresses/u1', address)).toMatchObject({ status: 200, body: /^<!doctype html>/ });
    await expect(call('PATCH addresses/u1', address)).rejects.toThrow(SyntaxError);
    expect(isStored()).toBe(true);
  });

  it.each<[Partial<Fault>, number[]]>([
    [{}, [500, 500, 500, 500]],
    [{ match: 'GET' }, [500, 500, 500, 200]],
    [{ match: 'GET addresses', times: 1 }, [500, 200, 200, 200]],
    [{ match: 'addresses', times: 1, after: 1 }, [200, 500, 200, 200]],
    [{ match: 'PATCH api/*/u1' }, [200, 200, 200, 500]],
    [{ match: 'add.esses' }, [200, 200, 200, 200]],
  ])('%o meets the requests it names', async (fault, statuses) => {
    backend.faults.add({ kind: 500, ...fault });
    const met = [];
    for (const request of ['GET addresses', 'GET addresses', 'GET users']) met.push((await call(request)).status);
    met.push((await call('PATCH addresses/u1', address)).status);
    expect(met).toEqual(statuses);
  });
});
