import { Refusal } from './refusal';
import type { RowValues } from './table';

/** A record as JSON; anything else is a broken request. */
export async function body(request: { json(): Promise<unknown> }): Promise<RowValues> {
  const values = await request.json().catch(() => null);
  if (!values || typeof values !== 'object' || Array.isArray(values)) throw new Refusal(400, 'The body is no record.');
  return values as RowValues;
}
