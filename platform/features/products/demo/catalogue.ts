/*
 * Holds the demo content as plain data: a tree of categories and the machines that hang in it,
 * titled in English and German. Categories point upwards through `parent`, and a machine points to
 * one category through `category`. The keys of both records become the ids of the stored records,
 * so links and tests that name them break when a key changes. The compiler checks the icon names,
 * but not that a `parent` or a `category` names an existing key.
 */
import type { DemoIcon } from './icons.ts';

/**
 * The order counts: `localized` in demo.ts takes the pair apart by position, so exchanged texts
 * would compile and appear under the wrong language.
 */
export type Words = [en: string, de: string];

interface Entry {
  name: Words;
  icon: DemoIcon;
}

/** The categories, by id. */
export const CATEGORIES: Record<string, Entry & { parent?: string }> = {
  'machine-tools': { name: ['Machine tools', 'Werkzeugmaschinen'], icon: 'mill' },
  forming: { name: ['Forming', 'Umformen'], icon: 'brake', parent: 'machine-tools' },
  presses: { name: ['Presses', 'Pressen'], icon: 'press', parent: 'forming' },
  bending: { name: ['Bending machines', 'Biegemaschinen'], icon: 'brake', parent: 'forming' },
  cutting: { name: ['Cutting', 'Zerspanen'], icon: 'lathe', parent: 'machine-tools' },
  drives: { name: ['Drives', 'Antriebe'], icon: 'gearbox' },
  hydraulics: { name: ['Hydraulics', 'Hydraulik'], icon: 'pump', parent: 'drives' },
  'electric-drives': { name: ['Motors and gears', 'Motoren und Getriebe'], icon: 'motor', parent: 'drives' },
  automation: { name: ['Automation', 'Automatisierung'], icon: 'robot' },
};

interface Machine extends Entry {
  /**
   * Names the innermost category alone. The demo adds the ancestors when it stores the machine, so
   * 'presses' becomes presses, forming and machine-tools.
   */
  category: string;
  description: Words;
  /** In kW and kg. */
  power: number;
  /**
   * Printed as it stands, without a separator: 18_500 appears as 18500 kg.
   */
  weight: number;
}

/**
 * Power comes before weight and the name before the description. Each of these pairs has one type,
 * so the compiler doesn't notice when two arguments are exchanged: 15, 420 means 15 kW and 420 kg.
 */
const machine = (
  icon: DemoIcon,
  category: string,
  power: number,
  weight: number,
  name: Words,
  description: Words,
): Machine => ({ icon, category, power, weight, name, description });

/** The machines, by id. */
export const MACHINES: Record<string, Machine> = {
  'power-unit': machine(
    'powerUnit',
    'hydraulics',
    15,
    420,
    ['Power unit HP 180', 'Hydraulikaggregat HP 180'],
    [
      'Its geared drive supplies presses with oil at up to 180 bar.',
      'Sein Getriebeantrieb versorgt Pressen mit Öl bis 180 bar.',
    ],
  ),
  'press-400': machine(
    'press',
    'presses',
    45,
    18_500,
    ['Hydraulic press P 400', 'Hydraulikpresse P 400'],
    ['Deep drawing with 400 tonnes.', 'Tiefziehen mit 400 Tonnen.'],
  ),
  'press-60': machine(
    'press',
    'presses',
    5.5,
    950,
    ['Workshop press P 60', 'Werkstattpresse P 60'],
    ['For bearings and bushes.', 'Für Lager und Buchsen.'],
  ),
  'press-brake': machine(
    'brake',
    'bending',
    11,
    7200,
    ['Press brake B 130', 'Abkantpresse B 130'],
    ['Bends sheets of up to three metres.', 'Biegt Bleche bis drei Meter Länge.'],
  ),
  lathe: machine(
    'lathe',
    'cutting',
    18,
    4300,
    ['Lathe T 250', 'Drehmaschine T 250'],
    ['Shafts and flanges in small batches.', 'Wellen und Flansche in kleinen Serien.'],
  ),
  mill: machine(
    'mill',
    'cutting',
    22,
    6100,
    ['Milling centre M 5', 'Fräszentrum M 5'],
    ['Five axes and 40 tools.', 'Fünf Achsen und 40 Werkzeuge.'],
  ),
  pump: machine(
    'pump',
    'hydraulics',
    4,
    64,
    ['Coolant pump CP 40', 'Kühlmittelpumpe CP 40'],
    ['Delivers 40 litres a minute.', 'Fördert 40 Liter in der Minute.'],
  ),
  gearbox: machine(
    'gearbox',
    'electric-drives',
    30,
    180,
    ['Gearbox G 12', 'Getriebe G 12'],
    ['Spur gears for conveyors and mixers.', 'Stirnräder für Förderer und Rührwerke.'],
  ),
  motor: machine(
    'motor',
    'electric-drives',
    30,
    240,
    ['Three-phase motor E 30', 'Drehstrommotor E 30'],
    ['Four poles, for continuous duty.', 'Vierpolig, für den Dauerbetrieb.'],
  ),
  conveyor: machine(
    'conveyor',
    'automation',
    1.5,
    310,
    ['Belt conveyor C 600', 'Gurtförderer C 600'],
    ['Links the stations of a line.', 'Verbindet die Stationen einer Linie.'],
  ),
  robot: machine(
    'robot',
    'automation',
    3,
    270,
    ['Loading robot R 20', 'Beladeroboter R 20'],
    ['Lifts parts of up to 20 kg.', 'Hebt Teile bis 20 kg.'],
  ),
  'light-curtain': machine(
    'curtain',
    'automation',
    0.01,
    4,
    ['Light curtain L 14', 'Lichtvorhang L 14'],
    [
      'Stops the machine before a finger is in reach.',
      'Hält die Maschine an, bevor ein Finger hineinreicht.',
    ],
  ),
};
