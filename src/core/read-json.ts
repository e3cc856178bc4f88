/** What a text of the back end holds; nothing where it is no JSON, since one such text must not keep the others away. */
export function readJson<Value>(text: string | null | undefined): Value | undefined {
  try {
    return (JSON.parse(text ?? 'null') as Value | null) ?? undefined;
  } catch {
    return undefined;
  }
}
