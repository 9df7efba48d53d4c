// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { showPart } from '../controls/testing.tsx';
import DesktopShareSelection from './DesktopShareSelection.tsx';

test('a screen that was chosen under the other tab is not shared unseen', async () => {
  const thumbnail = { toDataURL: () => 'data:,' };
  const sources = [
    { id: 'screen:0', name: 'Screen 1', thumbnail },
    { id: 'window:1', name: 'Wiring diagram', thumbnail },
  ];
  vi.stubGlobal('nodeRequire', () => ({ desktopCapturer: { getSources: async () => sources } }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const share = vi.fn<(source: object) => void>();
  await showPart(<DesktopShareSelection close={() => {}} startScreenShare={share} />);
  const press = (name: string, role = 'button') => fireEvent.click(screen.getByRole(role, { name }));

  await screen.findByRole('button', { name: 'Screen 1' });
  press('Screen 1');
  press('Windows', 'tab');
  press('Confirm');
  press('Wiring diagram');
  press('Confirm');
  expect(share.mock.calls).toEqual([[expect.objectContaining({ id: 'window:1' })]]);
});
