/** What a back end said about the failure: the message in the answer's body, or the body when it is plain text. */
export function parseErrorMessage(error: unknown): string {
  const body = field(error, 'error');
  if (typeof body !== 'string') return text(field(body, 'message'));
  try {
    return text(field(JSON.parse(body), 'message'));
  } catch {
    return body;
  }
}

const field = (record: unknown, name: string): unknown =>
  (record as Record<string, unknown> | null | undefined)?.[name];

const text = (value: unknown): string => (typeof value === 'string' ? value : '');
