import type { LiveFamily } from '../../core/live.ts';

export const logging: LiveFamily = ({ clientLog }) => ({
  known: {
    'development:log': ({ body }, { id }) => clientLog.add({ ...body, from: id }),
  },
});
