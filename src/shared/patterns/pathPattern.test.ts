import { describe, expect, it } from 'vitest';

import { fillPath, matchPath } from './pathPattern.ts';

describe('matchPath', () => {
  it.each([
    ['/', '/', {}],
    ['/conference', '/conference', {}],
    ['/conference', '/conference/', {}],
    ['/conference', '/conferences', null],
    ['/conference', '/conference/1', null],
    ['/join/:callID/:inviteID', '/join/1/2', { callID: '1', inviteID: '2' }],
    ['/join/:callID/:inviteID', '/join/1', null],
    ['/join/:callID?/:inviteID?', '/join', {}],
    ['/join/:callID?/:inviteID?', '/join/1', { callID: '1' }],
    ['/join/:callID?/:inviteID?', '/join/1/2/3', null],
    ['/join/:joinID*', '/join', {}],
    ['/join/:joinID*', '/join/1/a%2Fb', { joinID: '1/a/b' }],
    ['/reset/:token', '/reset/a%2Fb%20c', { token: 'a/b c' }],
    ['/reset/:token', '/reset/100%', { token: '100%' }],
  ])('%s reads %s', (pattern, path, params) => {
    expect(matchPath(pattern, path)).toEqual(params);
  });

  it('fits the beginning of a path only where that is asked', () => {
    expect(matchPath('/edit/:id', '/edit/7/more', { prefix: true })).toEqual({ id: '7' });
    expect(matchPath('/edit/:id', '/edit', { prefix: true })).toBeNull();
  });
});

describe('fillPath', () => {
  it('writes ids with any character so that they are read back unchanged', () => {
    const params = { callID: 'a/b?c#d', inviteID: 'ü %41' };
    const path = fillPath('/join/:callID/:inviteID', params);
    expect(path).toBe('/join/a%2Fb%3Fc%23d/%C3%BC%20%2541');
    expect(matchPath('/join/:callID/:inviteID', path)).toEqual(params);
  });

  it('keeps a value that has segments of its own in segments', () => {
    expect(fillPath('/join/:joinID*', { joinID: 'a b/c' })).toBe('/join/a%20b/c');
    expect(fillPath('/join/:joinID*')).toBe('/join');
  });

  it.each(['.', '..', '%2E.', 'a/../b', String.raw`a\..\b`, 'a%2F..%2Fb'])(
    'refuses to leave its place by "%s"',
    (id) => {
      expect(() => fillPath('/reset/:id', { id })).toThrow('hold');
      expect(() => fillPath('/reset/:id*', { id })).toThrow('hold');
      expect(matchPath('/reset/:id*', `/reset/${encodeURIComponent(id)}`)).toBeNull();
    },
  );

  it('takes dots for what they are', () => {
    expect(fillPath('/reset/:id', { id: 'a..b. .c' })).toBe('/reset/a..b.%20.c');
  });

  it('leaves out optional parameters and refuses to lose needed ones', () => {
    expect(fillPath('/join/:callID?/:inviteID?', { callID: '' })).toBe('/join');
    expect(() => fillPath('/reset/:token')).toThrow('token');
  });
});
