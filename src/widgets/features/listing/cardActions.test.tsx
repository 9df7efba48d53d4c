// @vitest-environment happy-dom
import ThemeProvider from '@mui/system/ThemeProvider';
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, onTestFinished, vi } from 'vitest';

import { createKeyFocus } from '../../../ui/keyFocus.ts';
import { buildTheme } from '../../../ui/theme/buildTheme.ts';
import { CardActionMenu } from './CardActions.tsx';

it('the keys of glasses reach each action in the menu of a narrow card', async () => {
  const keys = createKeyFocus({ isActive: () => true });
  onTestFinished(keys.stop);
  const onChoose = vi.fn<(name: string) => void>();
  const actions = ['edit', 'share', 'delete'].map((name) => ({ name, icon: name, label: name }));
  render(
    <ThemeProvider theme={buildTheme()}>
      <CardActionMenu label="Tools" actions={actions} onChoose={onChoose} />
    </ThemeProvider>,
  );
  keys.start();
  await userEvent.click(screen.getByRole('button', { name: 'Tools' }));
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect(onChoose).toHaveBeenCalledWith('share');
});
