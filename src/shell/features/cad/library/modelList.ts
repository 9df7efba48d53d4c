import { CONVERTING_STATES, type CadModelMetadata } from '../../../../protocol/cadModels.ts';
import { pause } from '../../../../shared/pause.ts';
import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { isConverting, knownState, listingOf, type Listing } from './rules.ts';

/** In ms, between two questions about a conversion. */
const POLL_PAUSE = 3000;

type Change = (metadata: CadModelMetadata) => CadModelMetadata;

/** A request for the list, and what was told since it went out. */
interface Question {
  life: AbortController;
  news: [id: string, Change][];
}

/** The models and scenes of an open library. */
export function createModelList({
  http,
  line,
  logger,
  socket,
  toast,
}: Pick<Shell, 'http' | 'line' | 'logger' | 'socket' | 'toast'>) {
  const listing = state<Listing | 'loading' | 'failed'>('loading');
  let life = new AbortController();
  let asking: Question | undefined;
  let isPolling = false;

  function loaded() {
    const now = listing.get();
    return typeof now === 'string' ? undefined : now;
  }

  function checked(metadata: CadModelMetadata) {
    if (metadata.status && knownState(metadata) === undefined) logger.warn('Unknown converter State!');
    return metadata;
  }

  function change(id: string, how: Change) {
    // The list that is on its way may be older than this.
    asking?.news.push([id, how]);
    const now = loaded();
    if (!now) return;
    const models = now.models.map((model) =>
      model._id === id ? { ...model, metadata: checked(how(model.metadata)) } : model,
    );
    listing.set({ ...now, models });
  }

  async function reload() {
    asking?.life.abort();
    const own: Question = (asking = { life: new AbortController(), news: [] });
    if (!loaded()) listing.set('loading');
    try {
      const answer = listingOf(await http.call('GET /api/cadModels/models', { signal: own.life.signal }));
      asking = undefined;
      for (const { metadata } of answer.models) checked(metadata);
      listing.set(answer);
      for (const news of own.news) change(...news);
    } catch (error) {
      if (own.life.signal.aborted) return;
      asking = undefined;
      logger.error('### Could not get models', new Date(), error);
      // A list that is there stays, and with it the place in it.
      if (!loaded()) listing.set('failed');
    }
  }

  /** Asks for news beside the server's events, which a weak line may lose. */
  async function poll({ signal }: AbortController) {
    const silent = new Set<string>();
    const watched = () =>
      loaded()?.models.filter(({ _id, metadata }) => isConverting(metadata) && !silent.has(_id)) ?? [];
    const ask = (id: string) =>
      http.call('GET /api/cadModels/convertingstatus/:id', { id, signal }).then(
        (metadata) => (metadata?.status ? change(id, () => metadata) : silent.add(id)),
        () => silent.add(id),
      );
    isPolling = true;
    while (watched().length > 0) {
      await pause(POLL_PAUSE);
      if (signal.aborted) break;
      await Promise.all(watched().map(({ _id }) => ask(_id)));
    }
    isPolling = false;
  }

  return {
    listing,
    reload: () => void reload(),
    async convert(id: string) {
      logger.dev('Start Converting');
      try {
        await http.call('GET /api/cadModels/convert/:id', { id });
      } catch (error) {
        logger.error('### Something went wrong', new Date(), error);
        return void toast.show({ text: 'dialog.cadManager.error.notConverted', type: 'error' });
      }
      change(id, (metadata) => ({
        ...metadata,
        status: { ...metadata.status, state: CONVERTING_STATES.IN_QUEUE, time: '' },
      }));
      if (!isPolling) void poll(life);
    },
    /** Loads the list and keeps it fresh, until the returned function is called. */
    follow() {
      life = new AbortController();
      socket.on(
        'cadModels:cadModelStateUpdated',
        (news) => news?.fileID && news.metadata && change(news.fileID, () => news.metadata),
        life,
      );
      socket.on(
        'cadModels:updatedModel',
        (news) => {
          if (!news) void reload();
          else if (news.model && news.thumbnail)
            change(news.model, (metadata) => ({ ...metadata, thumbnail: news.thumbnail }));
        },
        life,
      );
      line.onBack(() => void reload(), life);
      void reload();
      return () => {
        life.abort();
        asking?.life.abort();
      };
    },
  };
}

export type ModelList = ReturnType<typeof createModelList>;
