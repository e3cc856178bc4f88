import { ReplaySubject, Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { AppName, AppStateService } from '../core/app-state.service';
import { LoggerService } from '../core/logger.service';
import { UtilityService } from '../core/utility.service';
import { DatabaseService } from '../database/database.service';
import { InAppWindow } from '../platform/in-app-window';
import { KeyValueStore } from '../platform/key-value-store';
import { HttpFailure, NativeHttp, type HttpRequest } from '../platform/native-http';
import { NetworkState } from '../platform/network-state';
import { AuthService } from './auth.service';
import { AuthenticatedUserService } from './authenticated-user.service';
import { PageReload } from './page-reload';
import { WhoAmIService } from './who-am-i.service';

const JWT = 'secret-jwt';
const ANN = {
  username: 'ann',
  uuid: 'ann-uuid',
  email: 'ann@example.com',
  timezone: 'Europe/Amsterdam',
  permissions: { data: ['login_pellix_sfa_app'] },
};
const PAGE = '<!DOCTYPE html><title>Sign in</title>';
const credentials = { username: 'ann', password: 'open sesame' };

type Reply = object | string | HttpFailure;

const refused = (status: number) => new HttpFailure(status, '{"message":"no"}', '');
const unanswered = new HttpFailure(-1, 'Failed to fetch', '');

function start({
  login = { 'norvelle-jwt': JWT } as Reply,
  whoAmI = { data: ANN } as Reply,
  editionKnown = true,
} = {}) {
  const replies: Record<string, Reply> = { login, whoami: whoAmI };
  const requests: HttpRequest[] = [];
  const appInfo$ = new ReplaySubject<{ name: AppName }>(1);
  const azure = {
    loaded$: new Subject<{ url: string; cookies: string }>(),
    closed$: new Subject<void>(),
    close: vi.fn(),
  };
  const toasts: string[] = [];
  const dismiss = vi.fn();
  const reload = vi.fn();
  const close = vi.fn();
  const injector = createInjector([
    ...platformProviders(),
    {
      provide: NativeHttp,
      useValue: {
        send: async (request: HttpRequest) => {
          requests.push(request);
          const reply = replies[request.url.split('/').pop()!];
          if (reply instanceof HttpFailure) throw reply;
          return { status: 200, data: typeof reply === 'string' ? reply : JSON.stringify(reply) };
        },
        close,
      },
    },
    { provide: AppStateService, useValue: { appInfo$ } },
    { provide: DatabaseService, useValue: { userNames: async () => ['ann', 'ann.smith'] } },
    { provide: InAppWindow, useValue: { open: () => azure } },
    { provide: PageReload, useValue: { reload } },
    {
      provide: UtilityService,
      useValue: {
        endNotices: vi.fn(),
        presentI18nLoadingP: async () => ({ dismiss }),
        presentI18nToast: ({ key }: { key: string }) => toasts.push(key.split('.').pop()!),
      },
    },
  ]);
  if (editionKnown) appInfo$.next({ name: AppName.SFA });
  const storage = injector.get(KeyValueStore);
  const auth = injector.get(AuthService);
  const stored = async () => ({
    token: await storage.get('authentication.token'),
    user: (await injector.get(AuthenticatedUserService).getAuthenticatedUserP())?.username,
  });
  return { injector, auth, storage, stored, appInfo$, azure, toasts, dismiss, reload, close, requests };
}

beforeEach(() => {
  vi.stubGlobal('location', new URL('http://localhost/login'));
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('starts anew and sends nothing once another tab has changed the login', async () => {
  const { auth, injector, storage, reload, requests } = start();
  await auth.login(credentials);
  const sent = requests.length;
  await storage.set('authentication.token', { access_token: 'of Bob', token_type: 'Bearer' });
  void injector.get(WhoAmIService).remoteWhoAmIP();
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce());
  expect(requests).toHaveLength(sent);
});

describe('password login', () => {
  it('stores and publishes the user', async () => {
    const { auth, stored, toasts, dismiss, requests } = start();
    const published: unknown[] = [];
    auth.authenticatedUser$.subscribe((user) => published.push(user?.username ?? null));
    await auth.login(credentials);
    expect(await stored()).toEqual({ token: { access_token: JWT, token_type: 'Bearer' }, user: 'ann' });
    expect(published).toEqual([null, 'ann']);
    expect(auth.loggedUser()?.hasPermissions(['login_pellix_sfa_app'])).toBe(true);
    expect(requests.map(({ headers }) => headers?.['Authorization'])).toEqual([undefined, `Bearer ${JWT}`]);
    expect(toasts).toEqual([]);
    expect(dismiss).toHaveBeenCalledOnce();
  });

  const otherEdition = { data: { ...ANN, permissions: { data: ['login_quorvane_app'] } } };
  it.each<[name: string, replies: { login?: Reply; whoAmI?: Reply }, toast: string, offline?: boolean]>([
    ['wrong password', { login: refused(401) }, 'unsuccessfulLogin'],
    ['an answer without a token', { login: { message: 'Try again' } }, 'unsuccessfulLogin'],
    ['a page in place of the token', { login: PAGE }, 'unavailable'],
    ['a back end that is down', { login: refused(503) }, 'unavailable'],
    ['no answer while online', { login: unanswered }, 'unavailable'],
    ['no connection', { login: unanswered }, 'offline', true],
    ['no permission for the edition', { whoAmI: otherEdition }, 'noAccess'],
    ['a refused who-am-I', { whoAmI: refused(403) }, 'unsuccessfulLogin'],
    ['a failed who-am-I', { whoAmI: refused(500) }, 'unavailable'],
    ['a page in place of the user', { whoAmI: PAGE }, 'unavailable'],
    ['a record that is no user', { whoAmI: { message: 'Unauthenticated.' } }, 'unavailable'],
  ])('%s leaves nobody logged in', async (_, replies, toast, offline = false) => {
    const { injector, auth, stored, toasts, dismiss } = start(replies);
    Object.assign(injector.get(NetworkState), { online: !offline });
    await auth.login(credentials);
    expect(await stored()).toEqual({ token: null, user: undefined });
    expect(auth.loggedUser()).toBeNull();
    expect(toasts).toEqual([toast]);
    expect(dismiss).toHaveBeenCalledOnce();
  });

  it('says that the device has no room for the token', async () => {
    const { auth, storage, toasts } = start();
    vi.spyOn(storage, 'set').mockRejectedValue(new DOMException('', 'QuotaExceededError'));
    await auth.login(credentials);
    expect(toasts).toEqual(['full']);
  });

  it('waits for an edition that is not known yet', async () => {
    const { auth, appInfo$, requests, toasts } = start({ editionKnown: false });
    const login = auth.login(credentials);
    await vi.waitFor(() => expect(requests).toHaveLength(2));
    appInfo$.next({ name: AppName.SFA });
    await login;
    expect(auth.loggedUser()?.username).toBe('ann');
    expect(toasts).toEqual([]);
  });
});

describe('login through the Azure window', () => {
  const cookies = `theme=dark; norvelle-jwt-public=${JWT}==; other=norvelle-jwt-public`;

  it('takes the token from the page of the authentication service, once', async () => {
    const { auth, azure, stored, requests } = start();
    auth.azureLogin();
    azure.loaded$.next({ url: 'https://elsewhere.example/auth', cookies: 'norvelle-jwt-public=forged' });
    azure.loaded$.next({ url: 'http://localhost/auth', cookies: 'theme=dark; x-norvelle-jwt-public=wrong' });
    azure.loaded$.next({ url: 'http://localhost/auth', cookies });
    azure.loaded$.next({ url: 'http://localhost/auth/done', cookies });
    await vi.waitFor(() => expect(azure.close).toHaveBeenCalledOnce());
    expect(await stored()).toEqual({ token: { access_token: `${JWT}==`, token_type: 'Bearer' }, user: 'ann' });
    expect(requests).toHaveLength(1);
  });

  it('closes the window and says why when the user cannot be read', async () => {
    const { auth, azure, stored, toasts } = start({ whoAmI: refused(500) });
    auth.azureLogin();
    azure.loaded$.next({ url: 'http://localhost/auth', cookies });
    await vi.waitFor(() => expect(azure.close).toHaveBeenCalledOnce());
    expect(await stored()).toEqual({ token: null, user: undefined });
    expect(toasts).toEqual(['unavailable']);
  });

  it('ends when the user closes the window', () => {
    const { auth, azure, requests } = start();
    auth.azureLogin();
    azure.closed$.next();
    azure.loaded$.next({ url: 'http://localhost/auth', cookies });
    expect(requests).toEqual([]);
  });
});

it('keeps secrets and personal data out of the log', async () => {
  const { injector, auth, azure } = start();
  await auth.login(credentials);
  auth.azureLogin();
  azure.loaded$.next({ url: 'http://localhost/auth', cookies: `norvelle-jwt-public=${JWT}` });
  await vi.waitFor(() => expect(azure.close).toHaveBeenCalledOnce());
  const log = JSON.stringify(injector.get(LoggerService).getLogger());
  expect(log).toContain('Azure login succed.');
  expect(log).toContain('whoAmI call.');
  for (const secret of [JWT, credentials.password, ANN.email]) expect(log).not.toContain(secret);
});

it('resets the keys of the logged user only, then logs out', async () => {
  const { auth, storage, reload } = start();
  await auth.login(credentials);
  const others = ['anna.settings.language', 'ann.smith.settings.language', 'app.version'];
  for (const key of ['ann.settings.language', 'ann:last_distributor_id', ...others]) await storage.set(key, 'x');
  await auth.resetUserLocalStorage();
  expect(await storage.keys()).toEqual([...others].sort());
  expect(reload).toHaveBeenCalledOnce();
});

it('lets no request out any more before it takes the token away', async () => {
  const { auth, storage, close, reload } = start();
  await auth.login(credentials);
  let token: Promise<unknown> | undefined;
  close.mockImplementation(() => (token = storage.get('authentication.token')));
  await auth.logout();
  expect(await token).toMatchObject({ access_token: JWT });
  expect(await storage.get('authentication.token')).toBeNull();
  expect(reload).toHaveBeenCalledOnce();
});
