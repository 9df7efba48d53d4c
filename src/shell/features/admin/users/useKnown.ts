import { useEffect, useState } from 'react';

import type { ListedUser, Team } from '../../../../protocol/administration.ts';
import type { SsoRecord } from '../../../../protocol/singleSignOn.ts';
import type { Skill } from '../../../../protocol/skills.ts';
import { useLostAnswer } from '../../../../ui/notices/useLostAnswer.ts';
import { useShell } from '../../../core/useShell.ts';
import { offeredProviders } from './userForm.ts';

interface Known {
  teams: Team[];
  skills: Skill[];
}

/** What a user's fields choose from. Without the teams nobody can be edited; the rest may come later, or never. */
export function useKnown({ team }: Partial<ListedUser>, onFailure: (error: unknown) => void) {
  const { http, logger } = useShell();
  const [known, setKnown] = useState<Known>();
  const [providers, setProviders] = useState<SsoRecord[]>();
  const loseProviders = useLostAnswer();

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    const note = (error: unknown) => {
      if (!signal.aborted) logger.error(error);
    };
    const load = async () => {
      const teams = await http.call('GET /api/teams', { signal });
      const answer = team
        ? await http.call('GET /api/customField/team/:team', { team, signal }).catch(note)
        : undefined;
      if (!signal.aborted) setKnown({ teams, skills: answer ?? [] });
    };
    load().catch((error) => signal.aborted || onFailure(error));
    return () => life.abort();
  }, [http, logger, onFailure, team]);

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    http.call('GET /api/sso/', { signal }).then(
      (all) => setProviders(offeredProviders(all)),
      (error) => {
        if (signal.aborted) return;
        logger.error(error);
        loseProviders();
      },
    );
    return () => life.abort();
  }, [http, logger, loseProviders]);

  return { known, providers };
}
