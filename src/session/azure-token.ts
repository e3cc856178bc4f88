const COOKIE = 'norvelle-jwt-public';

export interface WindowPage {
  url: string;
  /** The page's cookie text: "name=value; name=value". */
  cookies: string;
}

/**
 * The token that the authentication service leaves in a cookie. Pages of other origins are passed on the way
 * to it and may set any cookie, so theirs do not count.
 */
export function azureToken({ url, cookies }: WindowPage, authBaseUrl: string, appAddress: string): string | null {
  if (!url.startsWith(`${new URL(authBaseUrl, appAddress).origin}/`)) return null;
  const cookie = cookies.split(/;\s*/).find((text) => text.startsWith(`${COOKIE}=`));
  return cookie?.slice(COOKIE.length + 1) || null;
}
