const SECRET_NAMES = new Set(['password', 'authorization', 'token', 'access_token', 'cookie', 'set-cookie']);

/** Whoever has the uuid of a document or a photo can open it without a login. */
const FILE_KEYS = /\b((?:attachments|documents)\/(?:rackspace\/)?)[^/?#\s"]+/g;
const UUIDS = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi;
/** The uuid at the beginning of a downloaded file's name, which errors of the device contain. */
const FILE_NAMES = new RegExp(`${UUIDS.source}(?=_)`, 'gi');
const FILES = /attachment|document/i;
/** Members that tell what a log entry or a failed request is about, which may be files. */
const SUBJECTS = ['table', 'model', 'model_name', 'section', 'url'];
/** Members of other records that hold the uuids of files. An answer may be a list of photos. */
const FILE_MEMBERS = new Set(['answer', 'customer_logo_uuid', 'photo_uuid', 'remote_uuid', 'report_uuid']);

const isSecret = (name: string) => SECRET_NAMES.has(name.toLowerCase()) || name.toLowerCase().includes('jwt');

/**
 * A copy for the logs: members that carry a secret by their name are empty at any depth, cycles are cut, and nothing in
 * it opens a file. Call it before `JSON.stringify`: in a text no members can be found.
 */
export function blankSecrets(value: unknown): unknown {
  return copy(value, { copies: new Map(), isFile: false });
}

interface Place {
  copies: Map<object, unknown>;
  /** The value belongs to a document or a photo: every uuid in it may open a file. */
  isFile: boolean;
}

function copy(value: unknown, place: Place): unknown {
  if (typeof value === 'string') return withoutFileKeys(value, place.isFile);
  if (typeof value !== 'object' || value === null) return value;
  const { copies } = place;
  if (copies.has(value)) return copies.get(value);
  copies.set(value, '[Circular]');
  const result = copyObject(value, place);
  copies.set(value, result);
  return result;
}

/** The text of a job or of a request may be about files as well. */
function withoutFileKeys(text: string, isFile: boolean): string {
  return text.replace(isFile || FILES.test(text) ? UUIDS : FILE_NAMES, '…').replace(FILE_KEYS, '$1…');
}

function copyObject(value: object, place: Place): unknown {
  if ('toJSON' in value && typeof value.toJSON === 'function') return copy(value.toJSON(), place);
  if (Array.isArray(value)) return value.map((item) => copy(item, place));
  if (value instanceof Map) return copy(Object.fromEntries(value), place);
  if (value instanceof Set) return copy([...value], place);
  // Bytes say nothing in a log and would be copied one by one.
  if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return `[${value.byteLength} bytes]`;
  const isAboutFiles = ([name, member]: [string, unknown]) => SUBJECTS.includes(name) && FILES.test(String(member));
  const own = members(value);
  const isFile = place.isFile || own.some(isAboutFiles);
  return Object.fromEntries(own.map(([name, member]) => [name, copyMember(name, member, { ...place, isFile })]));
}

function copyMember(name: string, member: unknown, place: Place): unknown {
  if (isSecret(name)) return '';
  if (name !== 'user' || typeof member !== 'object' || member === null) {
    return copy(member, { ...place, isFile: place.isFile || FILE_MEMBERS.has(name) });
  }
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
