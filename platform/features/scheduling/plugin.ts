import type { Plugin } from '../../core/plugin.ts';
import { scheduling } from './api.ts';
import { addDemoSchedule, markPictures } from './demo.ts';
import { lobby } from './live.ts';
import { createNews } from './news.ts';
import { createPlanning } from './planning.ts';

export default {
  api: [scheduling],
  live: [lobby],
  demo: { schedule: addDemoSchedule, schedulePictures: markPictures },
  stop({ service }) {
    service(createNews).stop();
    service(createPlanning).stop();
  },
} satisfies Plugin;
