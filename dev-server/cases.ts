import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { CaseCustomerStatus, CaseInternalStatus } from '../src/database/entities/cases/case';
import type { BackendData } from './data';
import type { SignedIn } from './signed-in';
import { body } from './body';
import { whereFilter } from './where-filter';

/** The case-management back end: it lists and creates, and gives each new case its own uuid and statuses. */
export function cases(data: BackendData): Hono<SignedIn> {
  const app = new Hono<SignedIn>();
  app.get('/cases', (c) => c.json({ data: data.rows('cases').filter(whereFilter(c.req.query('filter'))) }));
  app.post('/cases', async (c) => {
    const created = data.insert('cases', {
      ...(await body(c.req)),
      uuid: randomUUID(),
      display_name: `C-${10_000 + data.rows('cases').length}`,
      internal_status_sid: CaseInternalStatus.OPEN,
      customer_status_sid: CaseCustomerStatus.OPEN,
      created_by: c.get('user').uuid,
    });
    return c.json({ data: created }, 201);
  });
  return app;
}
