import type { Plugin } from '../../core/plugin.ts';
import { scheduling } from './api.ts';
import { addDemoSchedule, markPictures } from './demo.ts';
import { lobby } from './live.ts';
import { createNews } from './news.ts';

export default {
  api: [scheduling],
  live: [lobby],
  demo: { schedule: addDemoSchedule, schedulePictures: markPictures },
  stop: ({ service }) => service(createNews).stop(),
} satisfies Plugin;
