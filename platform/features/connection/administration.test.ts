import { expect, test } from 'vitest';

import { connectClient, request, signIn, startPlatform } from '../../testing.ts';

test('only administrators see who is connected and read what their clients write', async ({
  onTestFinished,
}) => {
  const platform = await startPlatform();
  onTestFinished(() => platform.close());
  const clientOf = async (name: string) => connectClient(platform, { token: await signIn(platform, name) });
  const [reader, expert, guest] = [
    await clientOf('lead'),
    await clientOf('expert'),
    await connectClient(platform),
  ];
  const clients = async (name: string) =>
    request(platform, '/api/connection/activeConnections', { token: await signIn(platform, name) });
  expect((await clients('expert')).status).toBe(403);
  expect((await clients('lead')).data).toContainEqual({ serviceId: guest.serviceId });

  for (const client of [expert, reader]) client.emit('development:register');
  // A second request is heard after the first.
  await reader.register();
  await expert.register();
  guest.emit('development:log', { body: { time: new Date(), type: 'warn', lines: ['Low light'] } });
  expect(await reader.next('development:log')).toMatchObject({
    from: { id: guest.serviceId },
    body: { type: 'warn', lines: ['Low light'] },
  });
  await expert.register();
  expect(expert.heard.map(({ event }) => event)).not.toContain('development:log');
});
