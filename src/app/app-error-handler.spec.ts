/*
 * Feeds one error per row to a real AppErrorHandler, whose logger is a fake that records calls,
 * and compares the log with what the row expects. The rows cover each branch of the handler: an
 * HTTP answer, the message of a closed database, which counts only as debug, and everything else,
 * down to values that are no Error.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../testing/injector';
import { LoggerService } from '../core/logger.service';
import { closedError } from '../database/connection';
import { AppErrorHandler } from './app-error-handler';

/**
 * Plain JSON.stringify throws on an object that contains itself. This row therefore passes only if
 * the cycle is gone before the handler turns the error into text.
 */
const circular = Object.assign(new Error('round'), { code: 'E1' });
Object.assign(circular, { self: circular });

it.each<[name: string, error: unknown, level: string, message: string, details: object]>([
  [
    'an answer of the web client',
    new HttpErrorResponse({ status: 503, url: 'http://localhost/x' }),
    'error',
    'HTTP error intercepted.',
    { section: 'server-error', url: 'http://localhost/x', error_status: 503 },
  ],
  [
    'a query without an open database',
    closedError(),
    'debug',
    'Connection "default" was not found',
    { section: 'app-error' },
  ],
  ['any other error', circular, 'error', 'App error intercepted.', { section: 'app-error', error_message: 'round' }],
  ['a thrown text', 'oh', 'error', 'App error intercepted.', { section: 'app-error' }],
  ['nothing at all', undefined, 'error', 'App error intercepted.', { section: 'app-error' }],
])('%s is logged', (_, error, level, message, details) => {
  const logged: unknown[] = [];
  const log = (level: string) => (message: string, params: object) => logged.push([level, message, params]);
  const injector = createInjector([{ provide: LoggerService, useValue: { error: log('error'), debug: log('debug') } }]);
  // Only the constructor runs in the injection context. handleError runs after it, where a call of
  // inject() would throw, so the handler has to ask the injector that it kept.
  runInInjectionContext(injector, () => new AppErrorHandler()).handleError(error);
  // The outer array is compared whole, so a second log entry would fail the test. The details may
  // hold more than the row names, such as the stack.
  expect(logged).toEqual([[level, message, expect.objectContaining(details)]]);
});
