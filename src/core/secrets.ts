const SECRET_NAMES = new Set(['password', 'authorization', 'token', 'access_token', 'cookie', 'set-cookie']);

/** Whoever has such an address can open the document or photo without a login. */
const FILE_KEYS = /\b((?:attachments|documents)\/)[^/?#\s"]+/g;

const isSecret = (name: string) => SECRET_NAMES.has(name.toLowerCase()) || name.toLowerCase().includes('jwt');

/**
 * A copy for the logs: members that carry a secret by their name are empty at any depth, cycles are cut.
 * Who logs JSON text blanks first, since nothing can be found in a text afterwards.
 */
export function blankSecrets(value: unknown): unknown {
  return copy(value, new Map());
}

function copy(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value === 'string') return value.replace(FILE_KEYS, '$1…');
  if (typeof value !== 'object' || value === null) return value;
  if (copies.has(value)) return copies.get(value);
  copies.set(value, '[Circular]');
  const result = copyObject(value, copies);
  copies.set(value, result);
  return result;
}

function copyObject(value: object, copies: Map<object, unknown>): unknown {
  if ('toJSON' in value && typeof value.toJSON === 'function') return copy(value.toJSON(), copies);
  if (Array.isArray(value)) return value.map((item) => copy(item, copies));
  if (value instanceof Map) return copy(Object.fromEntries(value), copies);
  if (value instanceof Set) return copy([...value], copies);
  // Bytes say nothing in a log and would be copied one by one.
  if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return `[${value.byteLength} bytes]`;
  return Object.fromEntries(members(value).map(([name, member]) => [name, copyMember(name, member, copies)]));
}

function copyMember(name: string, member: unknown, copies: Map<object, unknown>): unknown {
  if (isSecret(name)) return '';
  if (name !== 'user' || typeof member !== 'object' || member === null) return copy(member, copies);
  // The record of a user holds personal data and rights; in a log it is enough to know who it was.
  const { uuid, username } = member as { uuid?: unknown; username?: unknown };
  return { uuid, username };
}

function members(value: object): [string, unknown][] {
  if (!(value instanceof Error)) return Object.entries(value);
  // What an error says is not enumerable.
  const { name, message, stack, cause } = value;
  return Object.entries(Object.assign({ name, message, stack }, cause === undefined ? {} : { cause }, value));
}
