// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { createKeyFocus } from './keyFocus.ts';

const press = (key: string) => document.dispatchEvent(new KeyboardEvent('keyup', { key }));
const focused = () => document.activeElement?.id;

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `
    <button id="a" vuzix-focus="true"></button>
    <button id="unmarked"></button>
    <button id="hidden" vuzix-focus="true" hidden></button>
    <button id="disabled" vuzix-focus="true" disabled></button>
    <details><p><button id="folded-away" vuzix-focus="true"></button></p></details>
    <li id="disabled-entry" vuzix-focus="true" class="Mui-disabled" tabindex="-1"></li>
    <button id="b" vuzix-focus="true"></button>`;
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('the key focus of the glasses', () => {
  it('walks round through what can be reached', () => {
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    const walk = [focused()];
    for (const key of ['ArrowRight', 'ArrowRight', 'ArrowLeft', 'Enter']) {
      // No key gets lost while the page changes.
      ring.update();
      press(key);
      walk.push(focused());
    }
    ring.stop();
    expect(walk).toEqual(['a', 'b', 'a', 'b', 'b']);
  });

  it.each([
    ['visible', ['a', 'b', 'page']],
    ['hidden', ['a', 'b', 'a']],
  ])('walks into a document that is %s: %j', (visibility, expected) => {
    const frame = Object.assign(document.createElement('iframe'), { id: 'pdf-iframe', srcdoc: '' });
    frame.style.visibility = visibility;
    document.body.append(frame);
    const page = document.implementation.createHTMLDocument();
    page.body.innerHTML = '<button id="page" vuzix-focus="true"></button>';
    vi.spyOn(frame, 'contentDocument', 'get').mockReturnValue(page);
    const focus = vi.spyOn(HTMLElement.prototype, 'focus');
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    for (const key of ['ArrowRight', 'ArrowRight']) press(key);
    ring.stop();
    expect(focus.mock.contexts.map((element) => (element as HTMLElement).id)).toEqual(expected);
  });

  it.each([
    ['leaves a frame at its end', null, ['b', 'outside']],
    ['stays in a frame that fills the screen', document.body, ['b', 'a']],
  ])('%s', (_, fullscreenElement, expected) => {
    const page = document.implementation.createHTMLDocument();
    page.body.innerHTML = '<button id="outside" vuzix-focus="true"></button>';
    vi.stubGlobal('frameElement', page.body);
    Object.assign(document, { fullscreenElement });
    const focus = vi.spyOn(HTMLElement.prototype, 'focus');
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    focus.mockClear();
    for (const key of ['ArrowRight', 'ArrowRight']) press(key);
    ring.stop();
    vi.unstubAllGlobals();
    Object.assign(document, { fullscreenElement: null });
    expect(focus.mock.contexts.map((element) => (element as HTMLElement).id)).toEqual(expected);
  });

  it('passes a slider by, unless the select key holds it', () => {
    document.querySelector('#a')!.outerHTML = '<input id="slider" type="range" vuzix-focus="true">';
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    /** Where the focus is afterwards, and whether the control was left to use the key. */
    const use = (key: string) => {
      const send = (type: string) =>
        document.activeElement!.dispatchEvent(
          new KeyboardEvent(type, { key, bubbles: true, cancelable: true }),
        );
      const isLeft = send('keydown');
      send('keyup');
      return [focused(), isLeft];
    };
    use('Enter');
    ring.update();
    vi.runAllTimers();
    const whileHeld = use('ArrowRight');
    use('Enter');
    const afterwards = use('ArrowRight');
    ring.stop();
    expect([whileHeld, afterwards]).toEqual([
      ['slider', true],
      ['b', false],
    ]);
  });

  it.each([
    ['id', 'confirmation-dialog'],
    ['aria-modal', 'true'],
  ])('stays inside an open dialog that is known by its %s, and comes back to its place', (name, value) => {
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    press('ArrowRight');

    const dialog = document.createElement('div');
    dialog.setAttribute(name, value);
    dialog.innerHTML = '<button id="yes" vuzix-focus="true"></button>';
    document.body.append(dialog);
    ring.update();
    vi.runAllTimers();
    press('ArrowRight');
    expect(focused()).toBe('yes');

    dialog.remove();
    ring.update();
    vi.runAllTimers();
    expect(focused()).toBe('a');
    ring.stop();
    press('ArrowRight');
    expect(focused()).toBe('a');
  });

  it('reaches news that lie on an open dialog', () => {
    document.body.insertAdjacentHTML(
      'beforeend',
      `<div aria-modal="true"><button id="yes" vuzix-focus="true"></button></div>
      <output><button id="join" vuzix-focus="true"></button></output>`,
    );
    const ring = createKeyFocus({ isActive: () => true, followsPage: true });
    ring.start();
    vi.runAllTimers();
    const walk = ['ArrowRight', 'ArrowRight', 'ArrowRight'].map((key) => {
      press(key);
      return focused();
    });
    ring.stop();
    expect(walk).toEqual(['yes', 'join', 'yes']);
  });

  it('leads the first step past an answer that loses something', () => {
    document.body.innerHTML = `<div aria-modal="true">
      <button id="no" vuzix-focus="true" vuzix-by-step="true"></button>
      <button id="save" vuzix-focus="true"></button>
    </div>`;
    const ring = createKeyFocus({ isActive: () => true, followsPage: true });
    ring.start();
    vi.runAllTimers();
    press('ArrowRight');
    expect(focused()).toBe('save');
    press('ArrowRight');
    expect(focused()).toBe('no');
    ring.stop();
  });

  it('never puts the focus on hanging up by itself', () => {
    document.body.innerHTML = '<button id="hang-up" vuzix-focus="true" vuzix-by-step="true"></button>';
    const ring = createKeyFocus({ isActive: () => true });
    const after = (change: () => unknown) => {
      change();
      ring.update();
      vi.runAllTimers();
      return focused();
    };
    const add = (id: string) => () =>
      document
        .querySelector('#hang-up')!
        .insertAdjacentHTML('beforebegin', `<button id="${id}" vuzix-focus>`);
    const remove = (id: string) => () => document.getElementById(id)!.remove();

    expect(after(() => {})).toBe('');
    expect(after(add('mute'))).toBe('mute');
    after(add('camera'));
    expect(after(() => press('ArrowRight'))).toBe('camera');
    expect(after(() => document.querySelector('#camera')!.setAttribute('disabled', ''))).toBe('mute');
    expect(after(remove('mute'))).toBe('');
    expect(after(() => press('ArrowRight'))).toBe('hang-up');
    expect(after(add('mute'))).toBe('hang-up');
    ring.stop();
  });

  it.each([
    ['save', ''],
    ['cancel', 'vuzix-by-step'],
  ])('opens a dialog at the harmless answer that people came for: %s', (answer, save) => {
    const ring = createKeyFocus({ isActive: () => true });
    const look = () => {
      ring.update();
      vi.runAllTimers();
      return focused();
    };
    look();
    document.body.insertAdjacentHTML(
      'beforeend',
      `<div aria-modal="true">
        <button id="close" data-way-out vuzix-focus></button>
        <div class="dialog-actions">
          <button id="cancel" disabled vuzix-focus></button>
          <button id="save" disabled class="is-primary" vuzix-focus ${save}></button>
        </div>
      </div>`,
    );
    const early = look();
    for (const button of document.querySelectorAll('.dialog-actions > *')) button.removeAttribute('disabled');
    expect([early, look()]).toEqual(['close', answer]);
    while (focused() !== 'close') press('ArrowLeft');
    expect(look()).toBe('close');
    ring.stop();
  });

  it('goes on to the main answer once that can be pressed, but not away from somebody who has pressed a key', () => {
    const ring = createKeyFocus({ isActive: () => true });
    const look = () => {
      ring.update();
      vi.runAllTimers();
      return focused();
    };
    const walk = [false, true].map((isAtWork) => {
      document.body.innerHTML = `<div aria-modal="true"><div class="dialog-actions">
        <button id="quality" vuzix-focus></button>
        <button id="open" disabled class="is-primary" vuzix-focus></button>
      </div></div>`;
      const early = look();
      if (isAtWork)
        document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
      document.querySelector('#open')!.removeAttribute('disabled');
      return [early, look()];
    });
    ring.stop();
    expect(walk).toEqual([
      ['quality', 'open'],
      ['quality', 'quality'],
    ]);
  });

  it('stays in the latest of several dialogs and menus', () => {
    const dialog = (mark: string, button: string) =>
      `<div ${mark}><button id="${button}" vuzix-focus="true"></button></div>`;
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    for (const [mark, button] of [
      ['id="confirmation-dialog"', 'first'],
      ['id="confirmation-dialog"', 'second'],
      ['id="presentation-modal"', 'third'],
      ['class="MuiPopover-root"', 'menu'],
      ['id="confirmation-dialog"', 'question'],
    ] as const) {
      document.body.insertAdjacentHTML('beforeend', dialog(mark, button));
      press('ArrowRight');
      expect(focused()).toBe(button);
    }
    ring.stop();
  });

  it('follows the page by itself and leaves the first step to the keys', async () => {
    const ring = createKeyFocus({ isActive: () => true, followsPage: true });
    ring.start();
    vi.runAllTimers();
    expect(focused()).not.toBe('a');
    press('ArrowLeft');
    expect(focused()).toBe('b');

    document.body.insertAdjacentHTML('afterbegin', '<button id="new" vuzix-focus="true"></button>');
    await vi.advanceTimersByTimeAsync(0);
    vi.runAllTimers();
    press('ArrowRight');
    expect(focused()).toBe('new');
    ring.stop();
  });

  it('begins anew on the page that follows a call', async () => {
    const ring = createKeyFocus({ isActive: () => true, followsPage: true });
    ring.start();
    vi.runAllTimers();
    press('ArrowRight');
    const page = document.body.innerHTML;
    for (const next of ['', page]) {
      document.body.innerHTML = next;
      await vi.advanceTimersByTimeAsync(0);
      vi.runAllTimers();
    }
    press('ArrowRight');
    ring.stop();
    expect(focused()).toBe('a');
  });

  it('keeps its keys from the control that is only passed by', () => {
    const ring = createKeyFocus({ isActive: () => true });
    ring.start();
    vi.runAllTimers();
    const heard: string[] = [];
    document.body.addEventListener('keydown', ({ key }) => heard.push(key), { once: true });
    for (const key of ['ArrowRight', 'Enter']) {
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    }
    ring.stop();
    expect(heard).toEqual(['Enter']);
  });

  it('does nothing on other devices', () => {
    createKeyFocus({ isActive: () => false }).start();
    vi.runAllTimers();
    press('ArrowRight');
    expect(focused()).not.toBe('a');
  });
});
