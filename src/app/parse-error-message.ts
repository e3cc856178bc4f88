/**
 * What went wrong, for the user: the message in the back end's answer, the answer itself when it is plain text, or else
 * the failure's own message.
 */
export const parseErrorMessage = (error: unknown): string => messageOfAnswer(error) || text(field(error, 'message'));

function messageOfAnswer(error: unknown): string {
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
