import type { Plugin } from '../../core/plugin.ts';
import { FIELD_SERVICE, SERVICE_CENTER } from '../account/demo.ts';
import { arConfig } from './api.ts';
import { arRooms } from './rooms.ts';
import { arViews } from './views.ts';

export default {
  api: [arConfig],
  live: [arRooms, arViews],
  demo: {
    arMode({ teams }) {
      for (const id of [SERVICE_CENTER, FIELD_SERVICE]) {
        const team = teams.get(id);
        if (team) teams.save({ ...team, features: [...team.features, 'AR_MODE'] });
      }
    },
  },
} satisfies Plugin;
