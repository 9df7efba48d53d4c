/*
 * Checks who may use a feature by running the access rules over the catalogue, without a shell, a
 * server or a router. The people are plain context objects, each spread from an earlier one, so a
 * change to the guest reaches all of them. The later tests look at how the definitions of a build
 * are merged into the catalogue.
 */
import { expect, test } from 'vitest';

import type { Platform } from '../platform.ts';
import { alwaysEnabledFeatures, buildCatalogue } from './catalogue.ts';
import { isAccessable, type AccessContext } from './feature.ts';

/**
 * Of the platform keys only WEB holds here: iOS, androidApp, desktopApp and vuzix are all false,
 * and so is chromeMobile.
 */
const desktopBrowser: Platform = {
  iOS: false,
  android: false,
  isPhoneApp: false,
  iOSApp: false,
  androidApp: false,
  desktopApp: false,
  vuzix: false,
  hmt1: false,
  chrome: true,
  chromeMobile: false,
  safari: false,
  safariMobile: false,
  iPadSafari: false,
  webViewVersion: 156,
  iOSVersion: -1,
  getPlatform: () => 'web',
};

/**
 * Both isLoggedIn and hasToken have to be false, or a feature with the rule "!false" is closed.
 */
const guest: AccessContext = {
  isLoggedIn: false,
  hasToken: false,
  role: undefined,
  hasAdminPrivileges: false,
  page: 'DASHBOARD',
  platform: desktopBrowser,
  callRole: 'sender',
};
const expert = { ...guest, isLoggedIn: true, role: 'expert' };
const technician = { ...expert, role: 'technician' };
const admin = { ...expert, role: 'admin', hasAdminPrivileges: true };
/**
 * The flags go over the desktop browser, not over the platform of the given context, so nested
 * calls would keep only the outer flags.
 */
const onHost = (context: AccessContext, host: Partial<Platform>) => ({
  ...context,
  platform: { ...desktopBrowser, ...host },
});
/**
 * Differs from the expert in two ways, the page and the call role, so WHITEBOARD and
 * REMOTE_SETTINGS can be tested with the same person.
 */
const receiver = { ...expert, page: 'conference', callRole: 'receiver' };

const catalogue = buildCatalogue([]);

test.each<[string, string, AccessContext, boolean]>([
  ['LOGIN', 'a guest', guest, true],
  ['LOGIN', 'an expert', expert, false],
  ['LOGOUT', 'anybody, for the navigation has its own rule', expert, false],
  ['GET_SERVICE', 'a guest', guest, true],
  ['GET_SERVICE', 'a guest in a call', { ...guest, page: 'conference' }, false],
  ['PROVIDE_SERVICE', 'a guest', guest, false],
  ['PROVIDE_SERVICE', 'an expert', expert, true],
  ['PROVIDE_SERVICE', 'a technician', technician, false],
  ['PROVIDE_SERVICE', 'an administrator', admin, false],
  ['PROVIDE_SERVICE', 'an expert with glasses', onHost(expert, { vuzix: true }), false],
  ['LOBBY', 'an expert, whose role the rule writes in capitals', expert, true],
  ['ADMIN', 'an expert', expert, false],
  ['ADMIN', 'an expert with administrator rights', { ...expert, hasAdminPrivileges: true }, true],
  ['WHITEBOARD', 'an expert outside a call', expert, false],
  ['WHITEBOARD', 'an expert in a call', receiver, true],
  ['REMOTE_SETTINGS', 'the receiver of a call', receiver, true],
  ['REMOTE_SETTINGS', 'the sender of a call', { ...receiver, callRole: 'sender' }, false],
  ['QR_CODE_SCANNER', 'a desktop browser', guest, false],
  ['QR_CODE_SCANNER', 'the desktop program', onHost(guest, { desktopApp: true }), false],
  ['QR_CODE_SCANNER', 'glasses', onHost(guest, { androidApp: true, vuzix: true }), true],
  ['QR_CODE_SCANNER', 'a phone browser', onHost(guest, { chromeMobile: true }), true],
])('%s for %s', (id, _who, context, expected) => {
  // An id that the catalogue lacks fails its row with a thrown error, as the rules take the
  // definition apart.
  expect(isAccessable(catalogue.get(id)!, context)).toBe(expected);
});

test('a rule of the wrong kind closes a feature to everybody, and breaks nothing', () => {
  const [own] = buildCatalogue([
    { id: 'ADMIN', hasToBeRole: 'admin', mustNotBeInState: 'conference' },
  ]).values();
  expect(isAccessable(own!, admin)).toBe(false);
});

test('a build lays its own definitions over the catalogue and adds none', () => {
  const own = buildCatalogue([
    { id: 'GET_SERVICE', hasToBeAuthenticated: true },
    { id: 'UNHEARD_OF', icon: 'action:help' },
  ]);
  // The icon isn't part of the build's entry, so finding it shows that fields are merged one by
  // one and the entry isn't replaced.
  expect(own.get('GET_SERVICE')).toMatchObject({ icon: 'module:get_service', hasToBeAuthenticated: true });
  expect(own.has('UNHEARD_OF')).toBe(false);
  expect(own.size).toBe(catalogue.size);
});

test('the catalogue knows every feature that all clients have', () => {
  // An unknown id would go unnoticed at run time, because the lists skip ids without a definition.
  // Comparing with an empty list prints the missing ids.
  expect(alwaysEnabledFeatures.filter((id) => !catalogue.has(id))).toEqual([]);
});
