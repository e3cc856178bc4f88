import { HttpFailure } from '../../platform/native-http';

/** Why there is no report, in the words of whoever failed. */
export interface RepgenError {
  summary: string;
  explanation: string;
  errors: string[];
}

const UNKNOWN = 'Unknown Error!';
/** What the generator found wrong follows this word as JSON. */
const PREFIX = 'ERROR: ';

interface Told {
  message?: string;
  properties?: { explanation?: string; errors?: { properties?: { explanation?: string } }[] };
}

/** The data of the specification could not be read. */
export const dataError = (error: unknown, url: string): RepgenError => ({
  summary: 'Error retrieving Specification Data from Merovia',
  explanation: `URL: ${url}`,
  errors: [error instanceof HttpFailure ? error.error : String(error)],
});

/** The generator made no report of it. */
export function repgenError(error: unknown): RepgenError {
  const told = error instanceof HttpFailure && error.status === 400 ? toldIn(error.error) : null;
  if (!told) return { summary: (error as Error | null)?.message || UNKNOWN, explanation: '', errors: [] };
  const { explanation = '', errors = [] } = told.properties ?? {};
  return {
    summary: told.message ?? UNKNOWN,
    explanation,
    errors: errors.flatMap((each) => each.properties?.explanation ?? []),
  };
}

function toldIn(text: string): Told | null {
  if (!text.startsWith(PREFIX)) return null;
  try {
    const answer = JSON.parse(text.slice(PREFIX.length)) as { error?: Told } & Told;
    return answer.error ?? answer;
  } catch {
    return null;
  }
}
