/** The list that a column keeps as JSON text; any other text stays as it is. */
export function listIn(text: unknown): unknown {
  try {
    const list: unknown = JSON.parse(String(text));
    return Array.isArray(list) ? list : text;
  } catch {
    return text;
  }
}
