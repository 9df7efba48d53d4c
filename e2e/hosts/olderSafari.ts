/*
 * Deletes newer built-ins by name from the objects that own them, first the iterator helpers, then
 * a table of owners and names.
 */
import { inEveryFrame } from './standIn.ts';

/** Takes away what iOS 16, and Safari on Macs of its time, didn't have yet. */
export const olderSafari = inEveryFrame(() => {
  // One step up from an array's iterator is the prototype of array iterators alone; the second
  // reaches the one that maps, sets and generators share too.
  const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
  for (const name of [
    'map',
    'filter',
    'flatMap',
    'find',
    'some',
    'every',
    'toArray',
    'take',
    'drop',
    'reduce',
  ])
    Reflect.deleteProperty(iterator, name);
  for (const [owner, ...names] of [
    [AbortSignal, 'any'],
    [Array, 'fromAsync'],
    [Element.prototype, 'moveBefore'],
    [HTMLElement.prototype, 'showPopover', 'hidePopover', 'togglePopover'],
    [Map, 'groupBy'],
    [Object, 'groupBy'],
    [Promise, 'try', 'withResolvers'],
    [Set.prototype, 'union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom'],
    [String.prototype, 'isWellFormed', 'toWellFormed'],
    [URL, 'canParse', 'parse'],
  ] as const)
    for (const name of names) Reflect.deleteProperty(owner, name);
});
