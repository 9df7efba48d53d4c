import type { CustomField, FieldOptions, FieldType, FieldValue } from '../../../src/protocol/customFields.ts';
import type { Skill } from '../../../src/protocol/skills.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, DAY } from '../../core/time.ts';
import { SERVICE_CENTER } from '../account/demo.ts';
import { openFields, openMachines, openMachineTypes, openSkills } from './tables.ts';

/** The languages in the order in which records keep them. */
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

const FIELDS: [id: string, type: FieldType, en: string, de: string, more?: Partial<CustomField>][] = [
  ['serial-number', 'text', 'Serial number', 'Seriennummer', { required: true }],
  ['site', 'textarea', 'Site and way there', 'Standort und Anfahrt'],
  ['pressure', 'number', 'Operating pressure (bar)', 'Betriebsdruck (bar)', bounds(0, 400)],
  ['next-service', 'date', 'Next service', 'Nächste Wartung'],
  [
    'contact',
    'reference',
    'Contact person',
    'Ansprechpartner',
    { options: { minValue: '', maxValue: '', reference: 'users', multipleValues: false } },
  ],
];

function bounds(minValue: number, maxValue: number): { options: FieldOptions } {
  return { options: { minValue, maxValue } };
}

const TYPES = [
  {
    _id: 'hydraulic-press',
    name: 'Hydraulic press',
    description: 'Presses with a power unit of their own.',
    fields: ['serial-number', 'pressure', 'next-service', 'site', 'contact'],
  },
  {
    _id: 'conveyor',
    name: 'Conveyor',
    description: 'Belts and rollers between the stations.',
    fields: ['serial-number', 'next-service'],
  },
];

/** The next service, in the morning of a day. */
const serviceIn = (days: number) => new Date(new Date(dateIn(days * DAY)).setHours(8, 0, 0, 0)).toISOString();

const lea = [{ _id: 'lead', name: 'Lea Lead' }];

const MACHINES: [id: string, name: string, description: string, type: string, values: FieldValue[]][] = [
  [
    'press-4',
    'Press 4',
    'Deep-drawing press in hall 2, 1,600 kN.',
    'hydraulic-press',
    ['HP-1600-0417', 250, serviceIn(21), 'Hall 2, gate 5.\nPlease report to the porter.', lea],
  ],
  [
    'press-7',
    'Press 7',
    'Trimming press in hall 3, 630 kN.',
    'hydraulic-press',
    ['HP-0630-0092', 160, serviceIn(60), 'Hall 3, beside the tool store.', lea],
  ],
  [
    'belt-12',
    'Belt 12',
    'Carries the parts from press 4 to the paint shop.',
    'conveyor',
    ['CB-12-2031', serviceIn(35)],
  ],
];

/** The machines belong to a team whose members rarely call, so that most calls don't ask for a machine. */
const OWNERS = ['partners'];

export function addDemoMachines(records: Records) {
  const fields = openFields(records);
  const types = openMachineTypes(records);
  const machines = openMachines(records);
  for (const [_id, type, en, de, more] of FIELDS) {
    const options = { minValue: '', maxValue: '' };
    fields.save({
      _id,
      type,
      required: false,
      name: { de, en, fr: '', ru: '' },
      options,
      for: ['machines'],
      ...more,
    });
  }
  for (const type of TYPES) types.save(type);
  for (const [_id, name, description, type, values] of MACHINES) {
    const ids = types.get(type)!.fields;
    const entries = ids.map((field, place) => ({ field, value: values[place] ?? null }));
    machines.save({ _id, name, description, type, teams: OWNERS, fields: entries });
  }
}
