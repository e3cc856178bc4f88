/** The record in an answer's body. The text stays out of the failure: it may hold a token. */
export function parseAnswer(body: string): Record<string, unknown> {
  let answer: unknown;
  try {
    answer = JSON.parse(body);
  } catch {
    // Told below, like any other answer that is no record.
  }
  if (typeof answer !== 'object' || !answer) throw new Error('The answer is no JSON record.');
  return answer as Record<string, unknown>;
}
