import { expect, it } from 'vitest';

import { darkTheme } from '../../shared/theme.ts';
import { buildTheme } from './buildTheme.ts';

it("adds the kit's words to a record, the record's own values winning, and leaves the record alone", () => {
  const record = structuredClone(darkTheme);
  Object.assign(record.components, { MuiPagination: { defaultProps: { page: 1, 'aria-label': 'ours' } } });
  const before = structuredClone(record);

  const { components, palette } = buildTheme(record, {
    components: {
      MuiPagination: { defaultProps: { 'aria-label': 'theirs', count: 3 } },
      MuiAlert: { defaultProps: { closeText: 'Zu' } },
    },
  });

  expect(components?.MuiPagination?.defaultProps).toEqual({ page: 1, 'aria-label': 'ours', count: 3 });
  expect(components?.MuiAlert?.defaultProps).toEqual({ closeText: 'Zu' });
  expect(components?.MuiPaper).toEqual(before.components.MuiPaper);
  expect(palette.primary.main).toBe(darkTheme.palette.primary.main);
  expect(record).toEqual(before);
});
