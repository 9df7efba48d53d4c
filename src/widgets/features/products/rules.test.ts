/*
 * Tests the rules of the products feature without drawing anything: moving along category paths,
 * which links are accepted and opened, when a section counts as changed, and how stored products
 * are read and written back. Most cases are small literal records or lists of addresses. The last
 * two tests run `createProductWriter` on whole products, so they also cover how reading, the link
 * rule and writing fit together.
 */
import { expect, test } from 'vitest';

import type { Product } from '../../../protocol/products.ts';
import { changePath, pathTo, stepBack } from './categoryPath.ts';
import { bareSection, createProductWriter } from './editor/productRules.ts';
import { addressToOpen, URLREGEXP } from './linkRule.ts';
import { sectionChanged } from './productHelpers.ts';
import { emptyProduct, readProduct } from './records.ts';

const below = (parentCategory: string | null, _id: string) => ({ _id, parentCategory });
/**
 * A chain from the top level down: a holds b, and b holds c.
 */
const [a, b, c] = [below(null, 'a'), below('a', 'b'), below('b', 'c')];

test.each([
  ['steps into', [a, b], c, [a, b, c]],
  ['is cut', [a, b, c], { ...a }, [a]],
  ['stays at its last entry', [a, b], b, [a, b]],
  ['goes back', [a, b], stepBack([a, b]), [a]],
  ['goes back to the top', [a], stepBack([a]), []],
  ['is replaced', [a], [b, c], [b, c]],
])('a path %s', (_, path, to, expected) => {
  expect(changePath(path, to)).toEqual(expected);
});

test('the path to a category ends at the top level, at an unknown parent, or where parents form a circle', () => {
  expect(pathTo('c', [c, a, b])).toEqual([a, b, c]);
  expect(pathTo('c', [c, b])).toEqual([b, c]);
  // Here a and b are each other's parent. The walk from b has to stop before it meets b a second
  // time.
  expect(pathTo('b', [below('b', 'a'), b]).map(({ _id }) => _id)).toEqual(['a', 'b']);
});

test('the link rule takes public hosts, with or without a scheme', () => {
  // Several of these lie just inside a limit: five digits of port, 255 as an inner number, and
  // 172.32, the first block after the private range 172.16 to 172.31.
  const good = 'HTTP://a.de:12345/x?y ftp://me:pw@a-b_c.org. //a.de a.de#x 8.0.255.1 172.32.0.1 münchen.рф';
  // A label may have 64 characters, so 65 are one too many. A port needs two to five digits, and
  // the last part of a host name at least two letters.
  const badHosts = `intranet a.d a.d3 -a.de ${'a'.repeat(65)}.de a.de:1 a.de:123456 file://a.de`;
  const badNumbers =
    '10.1.1.1 127.0.0.1 169.254.1.1 192.168.1.1 172.31.0.1 0.1.1.1 224.1.1.1 8.8.8.0 8.8.8.255';
  // Addresses with white space are added after the split, which would otherwise tear the first one
  // apart.
  const bad = [...`${badHosts} ${badNumbers}`.split(' '), 'a.de/x y', 'a\u2003b.de', 'a.de\n', ''];
  // Comparing the filtered list with an empty one makes a failure name the addresses at fault.
  expect(good.split(' ').filter((url) => !URLREGEXP.test(url))).toEqual([]);
  expect(bad.filter((url) => URLREGEXP.test(url))).toEqual([]);
});

test.each([
  ['example.com/a', 'https://example.com/a'],
  ['//example.com', 'https://example.com/'],
  ['FTP://example.com/a', 'ftp://example.com/a'],
  ['javascript:alert(1)//@example.com', undefined],
])('the link %s opens %s', (url, address) => {
  expect(addressToOpen(url)).toBe(address);
});

test('a section has changed when an entry of a list has, not when the list was copied', () => {
  const section = { name: {}, pendingLinkButtons: [{ label: 'Shop', url: 'a.de' }] };
  const linking = (url: string) => ({ ...section, pendingLinkButtons: [{ label: 'Shop', url }] });
  expect(sectionChanged(section, linking('a.de'))).toBe(false);
  expect(sectionChanged(section, linking('b.de'))).toBe(true);
  // An equal but new map counts as a change, because texts are compared by identity.
  expect(sectionChanged(section, { ...section, name: {} })).toBe(true);
});

test('a stored product that lacks texts and lists is read as empty, and written back with ids', () => {
  // Each gap tests one repair: the number 7 becomes an empty text, the null section is dropped,
  // and links given as a record or as a bare id both end up as ids.
  const stored: Product = JSON.parse(`{
    "_id": "p", "name": { "en": 7 }, "categories": null,
    "sections": [null, { "id": "s", "description": { "de": "<ul><li><br></li></ul>", "fr": "<ul><li>a</li></ul>" }, "instructions": [{ "_id": "i" }, "j"], "models": ["m", { "_id": "n" }] }]
  }`);
  const write = createProductWriter(() => {});
  expect(write({ ...readProduct(stored), categories: ['a'] })).toMatchObject({
    avatar: null,
    name: { en: '' },
    description: {},
    detailedDescription: {},
    sections: [
      {
        id: 's',
        name: {},
        description: { de: '', fr: '<ul><li>a</li></ul>' },
        files: [],
        instructions: ['i', 'j'],
        models: ['m', 'n'],
        linkButtons: [],
      },
    ],
    categories: ['a'],
  });
});

test('links that are being typed are kept, but for half ones, and so is a known one that is half changed', () => {
  // `exam` has no dot and so fails the link rule. It takes the second place in the pending list,
  // where the known `b.com` is expected to survive, while the complete third link is added.
  const [known, changed, typed, half] = ['a.com', 'b.com', 'example.com/pump', 'exam'].map((url) => ({
    label: 'Shop',
    url,
  }));
  const section = {
    ...bareSection('s'),
    linkButtons: [known!, changed!],
    pendingLinkButtons: [known!, half!, typed!],
  };
  const written = createProductWriter(() => {})({ ...emptyProduct(), sections: [section], categories: [] });
  expect(written.sections[0]?.linkButtons).toEqual([known, changed, typed]);
});
