// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { createLogger } from './logger.ts';

const LEVELS = ['log', 'info', 'warn', 'error', 'table', 'dev', 'custom', 'socket'];

function start(hostname: string, developmentMode = false) {
  const data = { credentials: { hostname }, developmentMode, serviceId: '123456789' };
  const console = { log: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), table: vi.fn() };
  const plain = { ...console };
  const emit = vi.fn();
  const logger = createLogger({
    storage: { data, logging: { levels: LEVELS, disable: false } } as any,
    platform: { desktopApp: false, chrome: false },
    socket: () => ({ emit }),
    console,
  });
  return { logger, console, plain, emit, data };
}

it('collects the lines of a production server, whoever writes them, and prints only warnings', () => {
  const { logger, console, plain } = start('https://service.example');
  logger.log('one', { two: 2 });
  // In Safari the stack names places only.
  console.error(Object.assign(new Error('three'), { stack: 'start@app.js:1:2' }));
  logger.warn('shown');
  expect(logger.jsLog).toHaveLength(2);
  expect(logger.jsLog[0]).toMatch(/GMT - "LOG:" - "one" - {"two":2}$/);
  expect(logger.jsLog[1]).toContain('three');
  expect(plain.log).not.toHaveBeenCalled();
  expect(plain.warn).toHaveBeenCalledWith('WARN:', 'shown');
});

it('prints the levels and tags that are on', () => {
  const { logger, plain } = start('https://dev.example');
  logger.event('silent');
  logger.custom('Socket')('silent');
  logger.custom('socket')('is connected.');
  expect(plain.log.mock.calls).toEqual([['SOCKET:', 'is connected.']]);
  expect(logger.jsLog).toEqual([]);
});

it('takes a value that refers to itself', () => {
  const { logger } = start('https://service.example');
  const round: Record<string, unknown> = { name: 'ring' };
  round.self = round;
  logger.info(round);
  expect(logger.jsLog.at(-1)).toContain('{"name":"ring"}');
});

it.each([
  [{ servicePassword: 'hidden' }],
  [{ deep: [{ token: 'hidden' }] }],
  ['Authorization: Bearer hidden'],
  ['https://service.example/?access_token=hidden&role=x'],
  [new Error('https://service.example/api/snapshots/c/a.jpg?service_token=hidden')],
  ['https://service.example/reset/hidden'],
  ['/provide-service/123456789/hidden?refdata=1'],
  [new Error('POST /auth/local {"password":"hidden"}')],
])('blanks the secret in %j', (value) => {
  const production = start('https://service.example', true);
  production.logger.log(value);
  expect(production.logger.jsLog.join()).not.toContain('hidden');
  expect(JSON.stringify(production.emit.mock.calls)).not.toContain('hidden');
});

it('mirrors the console to the server while development mode is on', () => {
  const { logger, console, emit, data } = start('https://dev.example', true);
  console.warn('careful', 7, null);
  expect(emit).toHaveBeenCalledWith('development:log', {
    from: { id: '123456789' },
    body: { time: expect.any(Date), type: 'warn', lines: ['careful', 7, 'null'] },
  });
  data.developmentMode = false;
  logger.log('more');
  expect(emit).toHaveBeenCalledOnce();
});
