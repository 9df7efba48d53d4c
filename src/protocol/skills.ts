/** Something that people can do, or hold, and the colour in which lists show it. */
export interface Skill {
  _id: string;
  name?: string;
  /** Six hexadecimal digits. */
  color: string;
  /** German goes by "ge" here. */
  translations?: { lang: string; name: string }[];
  /** Somebody may have several values. */
  multipleValuesAllowed?: boolean;
  /** Everybody may have it; otherwise the members of the teams in `team`. */
  isGlobal?: boolean;
  team?: string[];
  /** From 0 to 999: the highest stands first. A form sends it as it was typed. */
  priority?: number | string;
}

export interface NewSkill extends Omit<Skill, '_id'> {
  selectedTeam: 'global';
}

declare module './contract.ts' {
  interface Rest {
    'GET /api/customField/': { answer: Skill[] };
    /** The skills that the members of a team may have. */
    'GET /api/customField/team/:team': { answer: Skill[] };
    'POST /api/customField/': { body: NewSkill; answer: unknown };
    'PUT /api/customField/:id': { body: Skill; answer: unknown };
    'DELETE /api/customField/:id': { answer: unknown };
  }
}
