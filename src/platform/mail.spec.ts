import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Mail } from './mail';

const composer = vi.hoisted(() => ({ hasAccount: vi.fn(), open: vi.fn() }));
const launcher = vi.hoisted(() => ({ openUrl: vi.fn() }));
vi.mock('@capacitor/core', async (original) => ({ ...(await original<object>()), registerPlugin: () => composer }));
vi.mock('@capacitor/app-launcher', () => ({ AppLauncher: launcher }));

const report = { name: 'Bridge 1/2.docx', base64: 'AAAA', type: 'application/octet-stream' };
const message = { subject: 'Your report', body: 'A & B', to: ['jan@example.com'] };

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  launcher.openUrl.mockResolvedValue({ completed: true });
});
afterEach(() => vi.restoreAllMocks());

it('hands a message with its files to the phone’s mail program', async () => {
  composer.hasAccount.mockResolvedValue({ hasAccount: true });
  await createInjector()
    .get(Mail)
    .compose({ ...message, attachments: [report] });
  const attachments = [{ type: 'base64', path: 'AAAA', name: 'Bridge 1-2.docx' }];
  expect(composer.open).toHaveBeenCalledExactlyOnceWith({ ...message, attachments });
});

it('opens another mail program on an iPhone whose own has no account, but never without the files', async () => {
  composer.hasAccount.mockResolvedValue({ hasAccount: false });
  const mail = createInjector().get(Mail);
  await mail.compose({ ...message, attachments: [] });
  const url = 'mailto:jan@example.com?subject=Your%20report&body=A%20%26%20B';
  expect(launcher.openUrl).toHaveBeenCalledExactlyOnceWith({ url });
  await expect(mail.compose({ ...message, attachments: [report] })).rejects.toThrow();
  expect(launcher.openUrl).toHaveBeenCalledOnce();
  expect(composer.open).not.toHaveBeenCalled();
});
