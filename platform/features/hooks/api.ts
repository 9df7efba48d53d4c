import { randomUUID } from 'node:crypto';

import type { HookParameter, HookRecord } from '../../../src/protocol/webhooks.ts';
import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { webAddress } from '../../core/outgoing.ts';
import { administrator, found } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { HOOK_COMPONENTS } from './components.ts';
import { openHooks } from './table.ts';

const PARAMETER = {
  isDynamic: 'flag',
  source: 'text',
  key: 'text',
  value: 'text',
  dataType: 'text',
  example: 'text',
  headerKey: 'text',
} as const;

const FORM = {
  hookComponent: 'text',
  hookType: 'text',
  description: 'text',
  active: 'flag',
  url: 'text',
  method: 'text',
  parameters: { header: [PARAMETER], path: [PARAMETER], body: [PARAMETER] },
} as const;

const MOST_PARAMETERS = 100;

const checkedParameter = (sent: Shaped<typeof PARAMETER>): HookParameter => ({
  isDynamic: sent.isDynamic === true,
  source: sent.source ?? '',
  key: sent.key ?? '',
  value: sent.value ?? '',
  dataType: sent.dataType === 'Number' ? 'Number' : 'String',
  example: sent.example ?? '',
  ...(typeof sent.headerKey === 'string' && { headerKey: sent.headerKey }),
});

function checked(sent: Shaped<typeof FORM>): Omit<HookRecord, '_id'> {
  const { description, url, method } = sent;
  const { header, path, body } = sent.parameters ?? {};
  demand(description && description.trim());
  demand(url && webAddress(url));
  demand(method === 'GET' || method === 'POST');
  const lists = [header, path, body].map((list) => (list ?? []).map(checkedParameter));
  demand(lists.every((list) => list.length <= MOST_PARAMETERS));
  const [headers = [], inAddress = [], inBody = []] = lists;
  return {
    hookComponent: sent.hookComponent ?? null,
    hookType: sent.hookType ?? null,
    description,
    active: sent.active === true,
    url,
    method,
    parameters: { header: headers, path: inAddress, body: inBody },
  };
}

export const hooks: ApiFamily = (route, platform) => {
  const table = openHooks(platform.records);

  route('GET /api/hookcomponents', (c) => {
    administrator(c, platform);
    return HOOK_COMPONENTS;
  });

  route('GET /api/hookcomponents/:name', (c) => {
    administrator(c, platform);
    return found(HOOK_COMPONENTS.find(({ name }) => name === c.req.param('name')));
  });

  route('GET /api/hooks/', (c) => {
    administrator(c, platform);
    return table.all();
  });

  route('POST /api/hooks/', { who: administrator, body: FORM }, (_, { body }) =>
    table.save({ ...checked(body), _id: randomUUID() }),
  );

  route('PUT /api/hooks/:id', { who: administrator, body: FORM }, (c, { body }) => {
    const changed = checked(body);
    const { _id } = found(table.get(c.req.param('id')));
    return table.save({ ...changed, _id });
  });

  route('DELETE /api/hooks/:id', (c) => {
    administrator(c, platform);
    table.remove(c.req.param('id'));
  });
};
