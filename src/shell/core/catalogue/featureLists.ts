import type { TeamFeatures } from '../../../protocol/features.ts';
import type { Auth } from '../auth/auth.ts';
import type { RcMessenger } from '../bridge/rcMessenger.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Logger } from '../reports/logger.ts';
import type { Http } from '../server/http.ts';
import type { Storage } from '../storage/storage.ts';
import { alwaysEnabledFeatures } from './catalogue.ts';
import type { Feature, FeatureDefinition } from './feature.ts';

interface Lists {
  /** What every client has. */
  enabled: Record<string, Feature>;
  /** What the user's team has. */
  optional: Record<string, Feature>;
}

interface Needs {
  catalogue: Map<string, FeatureDefinition>;
  isAccessable: (feature: Feature) => boolean;
  http: Http;
  auth: Pick<Auth, 'getCurrentUser' | 'getToken' | 'isLoggedIn'>;
  storage: Pick<Storage, 'data' | 'app'>;
  broadcasts: Pick<Broadcasts, 'send'>;
  rcMessenger: Pick<RcMessenger, 'send'>;
  logger: Pick<Logger, 'error'>;
}

interface Question {
  /** The user who asked. The answer for a former user is of no use to the next. */
  asker: string;
  abort: AbortController;
  /** The server's list, or the stored one as soon as a try has failed. */
  answer: Promise<Lists>;
  /** When the asking is over. */
  end: Promise<void>;
}

export function createFeatureLists(needs: Needs) {
  const { catalogue, isAccessable, http, auth, storage, broadcasts, rcMessenger, logger } = needs;
  let lists: Lists = { enabled: {}, optional: {} };
  let isStored = true;
  let question: Question | null = null;
  /** The person and the list that were told of last. */
  let told = '';

  function build(source: TeamFeatures): Record<string, Feature> {
    const features: Record<string, Feature> = {};
    const add = (id: string, isEnabled: boolean) => {
      const definition = catalogue.get(id);
      if (!definition) return;
      const { id: _, ...fields } = definition;
      const feature: Feature = {
        ...definition,
        isEnabled,
        isAccessable: () => isAccessable(feature),
        toJSON: () => ({ ...fields, isEnabled: feature.isEnabled }),
      };
      features[id] = feature;
      for (const dependent of definition.dependents ?? []) {
        if (!(dependent in source)) add(dependent, isEnabled);
      }
    };
    for (const [id, entry] of Object.entries(source)) add(id, entry?.isEnabled === true);
    return features;
  }

  const allOf = (ids: string[]): TeamFeatures =>
    Object.fromEntries(ids.map((id) => [id, { isEnabled: true }]));

  const announce = () => rcMessenger.send('features-init', { featureList: lists });

  function prepareEnabled() {
    const { disabled } = storage.app.features;
    lists = {
      ...lists,
      enabled: build(allOf(alwaysEnabledFeatures.filter((id) => !disabled.includes(id)))),
    };
  }

  function use(source: TeamFeatures): Lists {
    const news = JSON.stringify([auth.getToken(), auth.getCurrentUser().role, source]);
    // A phone asks each time that it wakes, and mostly hears the same: that is no news.
    if (news === told) return lists;
    told = news;
    // The apps draw their first page before this. Without the features that everybody has, it would offer too little.
    if (!Object.keys(lists.enabled).length) prepareEnabled();
    lists = { ...lists, optional: build(source) };
    broadcasts.send('features:updated');
    announce();
    return lists;
  }

  const useStored = () => use(allOf(storage.data.features ?? []));

  function take(source: TeamFeatures): Lists {
    storage.data.features = Object.keys(source).filter((id) => source[id]?.isEnabled);
    return use(source);
  }

  /** Tells of the stored list at the first failure, and goes on asking. */
  async function ask(team: string, signal: AbortSignal, tell: (lists: Lists | Promise<Lists>) => void) {
    let hasFailed = false;
    const makeDo = (error: unknown) => {
      logger.error('Feature-Service: ', error);
      if (hasFailed) return;
      hasFailed = isStored = true;
      tell(useStored());
    };
    const fetchList = async () => {
      const answer = await http.call('GET /api/features/enabled/:team', { team, signal });
      // Guests have no team, and not every server has a list for them.
      const data = answer || (team ? null : {});
      if (!data || typeof data !== 'object') throw new Error('The answer is no list of features.');
      isStored = false;
      tell(take(data));
    };
    try {
      await http.insist(fetchList, { signal, onRetry: makeDo });
    } catch (error) {
      if (signal.aborted) tell(question?.answer ?? lists);
      else makeDo(error);
    }
  }

  return {
    get: () => lists,
    /** True while the team's list is the one of an earlier run. */
    isStored: () => isStored,
    find: (id: string): Feature | undefined => {
      const name = String(id).toUpperCase();
      return lists.enabled[name] ?? lists.optional[name];
    },
    prepareEnabled,
    /** The latest question wins; who asks the same one meanwhile shares its answer. */
    refresh(): Promise<Lists> {
      // A user whose sign-in is still being checked would get a guest's list, and lose their own.
      if (auth.getToken() && !auth.isLoggedIn()) return Promise.resolve(useStored());
      const { team = '' } = auth.getCurrentUser();
      const asker = `${team} ${auth.getToken()}`;
      if (question?.asker === asker) return question.answer;
      question?.abort.abort();
      const abort = new AbortController();
      let tell!: (lists: Lists | Promise<Lists>) => void;
      const answer = new Promise<Lists>((resolve) => {
        tell = resolve;
      });
      const end = ask(team, abort.signal, tell).finally(() => {
        if (question?.abort === abort) question = null;
      });
      question = { asker, abort, answer, end };
      return answer;
    },
    async whenAnswered() {
      // oxlint-disable-next-line no-unmodified-loop-condition -- each question clears or hands on its place
      while (question) await question.end;
    },
    take,
    announce,
    /** What the team could have, switched on or off. What only a newer server knows is left out. */
    async fetchOptional(team: string): Promise<Record<string, Feature>> {
      const source = await http.call('GET /api/features/optional/:team', { team });
      return Object.fromEntries(Object.entries(build(source)).filter(([id]) => id in source));
    },
  };
}
