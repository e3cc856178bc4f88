/** Screens hand records on as JSON in the address. A stored one goes by its uuid: whoever opens it reads it afresh. */
export const recordAddress = ({ uuid }: { uuid: string }): string => JSON.stringify({ uuid });

/** The values in a parameter of the address; none where it is missing or damaged. */
export function addressedRecord(parameter: string | undefined): Record<string, unknown> & { uuid?: string } {
  try {
    const { uuid, ...values } = JSON.parse(parameter ?? '') as Record<string, unknown>;
    return uuid ? { ...values, uuid: String(uuid) } : values;
  } catch {
    return {};
  }
}
