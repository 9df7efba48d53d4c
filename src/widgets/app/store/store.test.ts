// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest';

import { settingsSlice } from '../settings/settingsSlice.ts';
import { slice } from './slice.ts';
import { createWidgetsStore } from './store.ts';

const counting = { ADD: ({ count }: { count: number }, more: number) => ({ count: count + more }) };

beforeEach(() => localStorage.clear());

describe('a slice', () => {
  it('reads as its initial state until its first action, and then stands under its key', () => {
    const editor = slice('training.editor', { count: 1 }, counting);
    const run = slice('training.run', { step: 0 }, { NEXT: ({ step }) => ({ step: step + 1 }) });
    const { dispatch, getState } = createWidgetsStore();
    expect(editor.of(getState())).toEqual({ count: 1 });

    dispatch(editor.action('ADD', 2));
    const before = getState();
    dispatch(run.action('NEXT'));
    expect(getState()).toMatchObject({ training: { editor: { count: 3 }, run: { step: 1 } } });
    expect(editor.of(getState())).toBe(editor.of(before));
    expect(getState().settings).toBe(before.settings);
  });

  it('that saves fields must join at the start, where it finds them again', () => {
    const kept = slice('kept', { count: 0 }, counting, { saved: ['count'] });
    expect(() => createWidgetsStore().dispatch(kept.action('ADD', 1))).toThrow('kept saves fields');
    createWidgetsStore([kept]).dispatch(kept.action('ADD', 2));
    expect(kept.of(createWidgetsStore([kept]).getState())).toEqual({ count: 2 });
  });

  it('lets the compiler refuse what it does not handle', () => {
    const { action } = slice('counter', { count: 0 }, counting);
    // @ts-expect-error -- no such type
    action('SUBTRACT', 1);
    // @ts-expect-error -- not its payload
    action('ADD', 'one');
    // @ts-expect-error -- no payload
    action('ADD');
    // @ts-expect-error -- no slice's action
    expect(() => createWidgetsStore().dispatch({ type: 'ADD', payload: 1 })).toThrow(TypeError);
  });
});

describe('saved settings', () => {
  it('hands the choice of camera and microphone to the next frame, and no secret', () => {
    const { dispatch } = createWidgetsStore();
    dispatch(settingsSlice.action('SETTINGS/SETTINGS_TOKEN', { token: 'secret' }));
    dispatch(settingsSlice.action('SETTINGS/SETTINGS_MEDIA_PREFERENCES', { isVideoMuted: false }));

    expect(createWidgetsStore().getState().settings.mediaPreferences).toEqual({
      isAudioMuted: false,
      isVideoMuted: false,
    });
    expect(JSON.stringify({ ...localStorage })).not.toContain('secret');
  });

  it('starts with the defaults when the saved copy is damaged', () => {
    localStorage.setItem('redux-state:settings', '{"mediaPref');
    expect(createWidgetsStore().getState().settings.mediaPreferences.isVideoMuted).toBe(true);
  });
});
