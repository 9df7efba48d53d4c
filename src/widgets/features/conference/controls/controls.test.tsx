// @vitest-environment happy-dom
import { act, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { drawings } from '../../../../ui/icons/findDrawing.ts';
import { startWidgets } from '../../../app/testing.ts';
import { useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { BadgeIconButton } from './BadgeIconButton.tsx';
import { CallTimer } from './CallTimer.tsx';
import { createColorService } from './colorService.ts';
import { ConferenceIcon } from './ConferenceIcon.tsx';
import { showPart } from './testing.tsx';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  [' 33, 150, 243', '#2196f3'],
  ['rgb(255, 0, 0)', '#ff0000'],
  ['rgba(10, 20, 30, 0.5)', '#0a141e'],
  [undefined, '#ffffff'],
])('writes the colour %s as %s', (text, hex) => {
  expect(createColorService(startWidgets().widgets).RGBToHex(text)).toBe(hex);
});

it('draws a picture, and a symbol in the same colour where its file does not come', async () => {
  vi.spyOn(drawings, 'Camera.svg').mockRejectedValue(new Error('offline'));
  await showPart(
    ['hand-raised', 'claim', 'call_end'].map((value) => (
      <ConferenceIcon key={value} value={value} color="yellow" />
    )),
  );

  const symbols = () =>
    [...document.querySelectorAll('i')].map(({ textContent, style }) => [textContent, style.color]);
  await waitFor(() => expect(document.querySelector('svg.custom-icon path')).not.toBeNull());
  expect(symbols()).toEqual([
    ['video_camera_front', '#fdca40'],
    ['call_end', '#fdca40'],
  ]);
});

it('reads the badge aloud with the button, and shows no badge for nothing', async () => {
  await showPart(
    <>
      <BadgeIconButton icon="mic" ariaLabel="Chat" badgeNumber={3} />
      <BadgeIconButton icon="mic" badgeNumber={0} open />
    </>,
  );
  expect(screen.getByRole('button', { name: 'Chat', description: '3' })).toBeTruthy();
  expect(screen.queryByText('0')).toBeNull();
  expect(screen.getByRole('tooltip').textContent).toBe('No Titel');
});

function Timer() {
  return <CallTimer time={useWidgetsState((state) => conferenceSlice.of(state).call.time)} />;
}

it('counts from the start of the call, once that is known', async () => {
  const { update } = await showPart(<Timer />);
  vi.useFakeTimers();
  const shown = () => screen.getByRole('timer').textContent;
  expect(shown()).toBe('00:00:00');

  update({ time: Date.now() + 5000 });
  expect(shown()).toBe('00:00:00');
  update({ time: Date.now() - (24 * 3600 + 3724) * 1000 });
  act(() => void vi.advanceTimersByTime(1000));
  expect(shown()).toBe('01:02:05');

  update({ time: undefined });
  act(() => void vi.advanceTimersByTime(5000));
  expect(shown()).toBe('01:02:05');
});
