import { createHmac, timingSafeEqual } from 'node:crypto';

/** Fixed, so that who is logged in stays so when the back end starts again. */
const KEY = process.env['DEMO_TOKEN_KEY'] ?? 'local back end';

const encoded = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const signature = (text: string) => createHmac('sha256', KEY).update(text).digest('base64url');

export function tokenFor(username: string): string {
  const text = `${encoded({ alg: 'HS256', typ: 'JWT' })}.${encoded({ sub: username })}`;
  return `${text}.${signature(text)}`;
}

/** The user name, or nothing when the token is not one of ours. */
export function usernameOf(token: string): string | undefined {
  const end = token.lastIndexOf('.');
  const [given, own] = [token.slice(end + 1), signature(token.slice(0, Math.max(end, 0)))].map((text) =>
    Buffer.from(text),
  );
  if (given.length !== own.length || !timingSafeEqual(given, own)) return undefined;
  return JSON.parse(Buffer.from(token.split('.')[1], 'base64url').toString()).sub;
}
