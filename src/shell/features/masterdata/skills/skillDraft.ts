import type { Team } from '../../../../protocol/administration.ts';
import type { NewSkill, Skill } from '../../../../protocol/skills.ts';
import { inLatinDigits } from '../../../../shared/rules/serviceNumber.ts';

/** In the order in which the records keep them; German goes by "ge". */
const LANGUAGES = ['ge', 'en', 'fr', 'ru', 'es', 'it'];

/** A skill while it's written. */
interface SkillDraft {
  name: string;
  priority: string;
  color: string;
  /** The names, by language. */
  names: Record<string, string>;
  multipleValuesAllowed: boolean;
  isGlobal: boolean;
  /** Null until somebody chooses teams. */
  team: string[] | null;
}

export function draftOf(skill: Partial<Skill> = {}): SkillDraft {
  const { name = '', color = '', translations = [], isGlobal = true, team = [] } = skill;
  return {
    name,
    priority: String(skill.priority ?? 0),
    color: /^[\da-f]{6}$/i.test(color) ? color : '000000',
    names: Object.fromEntries(translations.map(({ lang, name }) => [lang, name])),
    multipleValuesAllowed: skill.multipleValuesAllowed === true,
    isGlobal,
    team: isGlobal ? null : team,
  };
}

/** Whether the skill is for everybody. It also is when the switch is off and no team was chosen. */
const isForAll = ({ isGlobal, team }: SkillDraft) => isGlobal || team === null;

/** The fields that keep it from being saved. */
export function faultsOf(draft: SkillDraft): ('name' | 'priority')[] {
  return [
    ...(draft.name === '' && !isForAll(draft) ? ['name' as const] : []),
    ...(/^\d{1,3}$/.test(inLatinDigits(draft.priority)) ? [] : ['priority' as const]),
  ];
}

/** What is sent of a skill, known or new. */
export function skillIn(draft: SkillDraft): Omit<NewSkill, 'selectedTeam'> {
  const { names, ...fields } = draft;
  const isGlobal = isForAll(draft);
  return {
    ...fields,
    priority: inLatinDigits(fields.priority),
    translations: LANGUAGES.map((lang) => ({ lang, name: names[lang] ?? '' })),
    isGlobal,
    team: isGlobal ? [] : (draft.team ?? []),
  };
}

/** The teams whose members can have a skill, by name. */
export function teamNames(teams: readonly Pick<Team, '_id' | 'name'>[], ids?: readonly string[]): string {
  if (!ids) return '';
  const names = teams.filter(({ _id }) => ids.includes(_id)).map(({ name }) => name);
  return names.join(', ') || '---';
}
