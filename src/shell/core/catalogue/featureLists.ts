import type { TeamFeatures } from '../../../protocol/features.ts';
import type { Auth } from '../auth/auth.ts';
import type { RcMessenger } from '../bridge/rcMessenger.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Logger } from '../logger.ts';
import type { Http } from '../server/http.ts';
import type { Storage } from '../storage.ts';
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
  auth: Pick<Auth, 'getCurrentUser' | 'getToken'>;
  storage: Pick<Storage, 'data' | 'app'>;
  broadcasts: Pick<Broadcasts, 'send'>;
  rcMessenger: Pick<RcMessenger, 'send'>;
  logger: Pick<Logger, 'error'>;
}

interface Question {
  /** Who asked: the answer for a former user is of no use to the next. */
  asker: string;
  abort: AbortController;
  answer: Promise<Lists>;
}

export function createFeatureLists(needs: Needs) {
  const { catalogue, isAccessable, http, auth, storage, broadcasts, rcMessenger, logger } = needs;
  let lists: Lists = { enabled: {}, optional: {} };
  let isStored = true;
  let question: Question | null = null;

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
    for (const [id, { isEnabled }] of Object.entries(source)) add(id, isEnabled === true);
    return features;
  }

  const allOf = (ids: string[]): TeamFeatures =>
    Object.fromEntries(ids.map((id) => [id, { isEnabled: true }]));

  const announce = () => rcMessenger.send('features-init', { featureList: lists });

  function use(source: TeamFeatures): Lists {
    lists = { ...lists, optional: build(source) };
    broadcasts.send('features:updated');
    announce();
    return lists;
  }

  function take(source: TeamFeatures): Lists {
    storage.data.features = Object.keys(source).filter((id) => source[id]?.isEnabled);
    return use(source);
  }

  async function ask(team: string, { signal }: AbortController): Promise<Lists> {
    try {
      const data = await http.call('GET /api/features/enabled/:team', { team, signal });
      if (typeof data !== 'object') throw new Error('The answer is no list of features.');
      isStored = false;
      return take(data);
    } catch (error) {
      if (signal.aborted) return question?.answer ?? lists;
      logger.error('Feature-Service: ', error);
      isStored = true;
      return use(allOf(storage.data.features ?? []));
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
    prepareEnabled() {
      const { disabled } = storage.app.features;
      lists = {
        ...lists,
        enabled: build(allOf(alwaysEnabledFeatures.filter((id) => !disabled.includes(id)))),
      };
    },
    /** The latest question wins; who asks the same one meanwhile shares its answer. */
    refresh(): Promise<Lists> {
      const { team = '' } = auth.getCurrentUser();
      const asker = `${team} ${auth.getToken()}`;
      if (question?.asker === asker) return question.answer;
      question?.abort.abort();
      const abort = new AbortController();
      const answer = ask(team, abort).finally(() => {
        if (question?.abort === abort) question = null;
      });
      question = { asker, abort, answer };
      return answer;
    },
    take,
    announce,
  };
}
