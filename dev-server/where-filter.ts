/*
 * Turns the text of a JSON filter into a test for single records.
 */
import { Refusal } from './refusal';

/** A filter of the case back ends: {"where": {"and": [{"or": [{"account_id": 11}]}, {"status": "x"}]}}. */
type Condition = { and: Condition[] } | { or: Condition[] } | Record<string, unknown>;

/**
 * The text is parsed once and bad JSON is refused here, before any record is tested. Without a
 * text or a where, every record passes.
 */
export function whereFilter(text: string | undefined): (record: object) => boolean {
  if (!text) return () => true;
  let filter: { where?: Condition };
  try {
    filter = JSON.parse(text);
  } catch {
    throw new Refusal(422, 'The filter is no JSON.');
  }
  return (record) => fits(filter.where ?? {}, record as Record<string, unknown>);
}

/**
 * All entries of a condition must hold, so an empty one fits everything, while an empty "or" fits
 * nothing. Values are compared strictly: 11 does not match "11".
 */
function fits(condition: Condition, record: Record<string, unknown>): boolean {
  return Object.entries(condition).every(([name, value]) => {
    if (name === 'and') return (value as Condition[]).every((each) => fits(each, record));
    if (name === 'or') return (value as Condition[]).some((each) => fits(each, record));
    return record[name] === value;
  });
}
