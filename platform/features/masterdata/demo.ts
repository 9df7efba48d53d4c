import type { Skill } from '../../../src/protocol/skills.ts';
import type { Records } from '../../core/records.ts';
import { SERVICE_CENTER } from '../account/demo.ts';
import { openSkills } from './tables.ts';

/** In the order in which records keep them. */
const LANGUAGES = ['ge', 'en', 'fr', 'ru', 'es', 'it'];

const SKILLS: (Pick<Skill, '_id' | 'color' | 'priority'> & { names: string[]; team?: string[] })[] = [
  {
    _id: 'machines',
    color: '1D5FA8',
    priority: 200,
    names: ['Maschinen', 'Machines', 'Machines', 'Машины', 'Máquinas', 'Macchine'],
  },
  {
    _id: 'languages',
    color: '2E7D4F',
    priority: 100,
    names: ['Sprachen', 'Languages', 'Langues', 'Языки', 'Idiomas', 'Lingue'],
  },
  {
    _id: 'certificates',
    color: 'FFC107',
    priority: 900,
    names: ['Zertifikate', 'Certificates', 'Certificats', 'Сертификаты', 'Certificados', 'Certificati'],
    team: [SERVICE_CENTER],
  },
];

export function addDemoSkills(records: Records) {
  const skills = openSkills(records);
  for (const { names, team = [], ...skill } of SKILLS) {
    skills.save({
      ...skill,
      name: names[1],
      translations: LANGUAGES.map((lang, place) => ({ lang, name: names[place]! })),
      multipleValuesAllowed: true,
      isGlobal: team.length === 0,
      team,
    });
  }
  const expert = records.users.get('expert');
  if (expert) {
    const customValues = [
      { id: 'machines', value: ['Presses', 'Robots'] },
      { id: 'certificates', value: ['Lockout and tagout'] },
    ];
    records.users.save({ ...expert, customValues });
  }
}
