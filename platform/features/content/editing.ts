import { LONGEST_LANGUAGE_TITLE } from '../../../src/protocol/contentManagement.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { areUnique, demand } from '../../core/checks.ts';
import { administrator, found } from '../../core/request.ts';
import { render } from './render.ts';
import { openTemplates } from './table.ts';

/** Twenty languages, with pictures inside their texts. */
const LIMITS = { largestBody: 10 * 1024 * 1024 };

const SAMPLES = {
  name: 'Jane Doe',
  email: 'jane.doe@example.com',
  link: 'https://example.com/reset/sample',
  password: 'Sample-aA1!',
};

/** What administrators do with the templates. */
export const templateEditing: ApiFamily = (route, platform) => {
  const templates = openTemplates(platform.records);

  const stored = (id: string) => found(templates.get(id));

  route('GET /api/contentmanagement', (c) => {
    administrator(c, platform);
    return { success: true as const, data: templates.all() };
  });

  route('GET /api/contentmanagement/:id', (c) => {
    administrator(c, platform);
    return { success: true as const, data: stored(c.req.param('id')) };
  });

  route(
    'POST /api/contentmanagement',
    {
      who: administrator,
      body: {
        _id: 'text',
        tags: ['text'],
        data: [{ language: 'text', title: 'text', content: 'text' }],
      },
      ...LIMITS,
    },
    (_, { body: { _id, tags, data } }) => {
      demand(_id && tags && data);
      const template = stored(_id);
      demand(areUnique(data.map(({ language }) => language ?? '')));
      demand(data.every(({ language }) => template.data.some((entry) => entry.language === language)));
      demand(data.every(({ title }) => (title ?? '').length <= LONGEST_LANGUAGE_TITLE));

      const entries = template.data.map((entry) => {
        const given = data.find(({ language }) => language === entry.language);
        return given ? { ...entry, title: given.title ?? '', content: given.content ?? null } : entry;
      });
      templates.save({ ...template, tags: [...new Set(tags)], data: entries });
      return { success: true as const, data: null };
    },
  );

  route(
    'POST /api/contentmanagement/preview',
    { who: administrator, body: { content: 'text', type: 'text', title: 'text' }, ...LIMITS },
    (c, { body: { content } }) => {
      const data = render(content ?? '', SAMPLES);
      if (data !== undefined) return { success: true as const, data };
      return new Instead(c.json({ success: false, error: { fileToComplex: true } }, 422));
    },
  );
};
