import type { InstructionStep, MultipleChoice } from '../../../../src/protocol/instructions.ts';
import type { InstructionContent } from '../table.ts';
import type { DemoFiles } from './files.ts';

/** A text in English, and in German where it has been translated. */
export type Words = [en: string, de?: string];

export interface DemoStep extends Partial<Omit<InstructionStep, 'title' | 'content'>> {
  title: Words;
  text: Words;
  /** The first answers are the correct ones. */
  question?: { answers: Words[] } & Partial<
    Pick<MultipleChoice, 'choices' | 'multVariant' | 'mustBeCorrect'>
  >;
}

export interface Procedure extends Partial<Omit<InstructionContent, 'steps'>> {
  _id: string;
  daysAgo: number;
  isDraft?: boolean;
  steps: DemoStep[];
}

const filterChange = ({ powerUnit, release, filter, manual }: DemoFiles): Procedure => ({
  _id: 'filter-change',
  daysAgo: 30,
  avatar: [powerUnit],
  title: {
    en: 'Change the hydraulic filter',
    de: 'Hydraulikfilter wechseln',
    fr: 'Remplacer le filtre hydraulique',
  },
  description: {
    en: 'Power unit HP 180, every 2000 hours.\nTakes about 20 minutes.',
    de: 'Aggregat HP 180, alle 2000 Stunden.\nDauert etwa 20 Minuten.',
  },
  localesInEdit: ['fr'],
  voiceControl: true,
  finalized: true,
  steps: [
    {
      type: 'Warning',
      confirmation: true,
      title: ['Switch off and lock', 'Abschalten und sichern'],
      text: [
        'Turn the main switch to <strong>0</strong> and lock it. The oil may be as hot as 70 °C: wear gloves and goggles.',
        'Hauptschalter auf <strong>0</strong> stellen und abschließen. Das Öl kann 70 °C heiß sein: Handschuhe und Schutzbrille tragen.',
      ],
    },
    {
      title: ['Release the pressure', 'Druck ablassen'],
      text: [
        'Open the relief valve slowly until the gauge shows <strong>0 bar</strong>.',
        'Entlastungsventil langsam öffnen, bis das Manometer <strong>0 bar</strong> zeigt.',
      ],
      files: [release],
    },
    {
      title: ['Replace the element', 'Element tauschen'],
      text: [
        'Unscrew the bowl (4) from the head (1). Replace the element (3) and the seal (2).',
        'Filtertopf (4) vom Kopf (1) abschrauben. Element (3) und Dichtung (2) ersetzen.',
      ],
      files: [filter],
      inlineFile: filter.id,
    },
    {
      title: ['Tighten the bowl', 'Filtertopf anziehen'],
      text: [
        'Oil the seal and tighten the bowl with the torque from the manual.',
        'Dichtung einölen und den Topf mit dem Drehmoment aus dem Handbuch anziehen.',
      ],
      files: [manual],
      inlineFile: manual.id,
      inlineFilePageRange: [2, 3],
    },
    {
      type: 'Note',
      title: ['Test run', 'Probelauf'],
      text: [
        'Let the unit run for five minutes and look for leaks. The old element is hazardous waste.',
        'Aggregat fünf Minuten laufen lassen und auf Lecks prüfen. Das alte Element ist Sondermüll.',
      ],
    },
  ],
});

const gearboxCheck = ({ gears }: DemoFiles): Procedure => ({
  _id: 'gearbox-check',
  daysAgo: 12,
  avatar: [gears],
  title: { en: 'Inspect the gearbox', de: 'Getriebe prüfen' },
  description: {
    en: 'The monthly check of oil, noise and seals, with three questions.',
    de: 'Die monatliche Kontrolle von Öl, Geräusch und Dichtungen, mit drei Fragen.',
  },
  finalized: true,
  steps: [
    {
      type: 'Note',
      title: ['Let the oil settle', 'Öl ruhen lassen'],
      text: [
        'Stop the drive and wait ten minutes. The oil must then reach the middle of the sight glass.',
        'Antrieb anhalten und zehn Minuten warten. Das Öl muss dann bis zur Mitte des Schauglases reichen.',
      ],
    },
    {
      title: ['Oil level', 'Ölstand'],
      text: ['How high must the oil stand in the sight glass?', 'Wie hoch muss das Öl im Schauglas stehen?'],
      question: {
        mustBeCorrect: true,
        answers: [
          ['In the middle', 'In der Mitte'],
          ['At the lower edge', 'Am unteren Rand'],
          ['At the upper edge', 'Am oberen Rand'],
        ],
      },
    },
    {
      title: ['Signs of wear', 'Anzeichen von Verschleiß'],
      text: ['Which findings must be reported?', 'Welche Befunde müssen gemeldet werden?'],
      question: {
        choices: 2,
        answers: [
          ['Metal chips on the drain plug', 'Metallspäne an der Ablassschraube'],
          ['Milky oil', 'Milchiges Öl'],
          ['A housing that is warm to the touch', 'Ein handwarmes Gehäuse'],
        ],
      },
    },
    {
      title: ['Topping up', 'Nachfüllen'],
      text: ['Put the steps in the right order.', 'Bringen Sie die Schritte in die richtige Reihenfolge.'],
      question: {
        multVariant: 'order',
        answers: [
          ['Clean around the filler plug', 'Um die Einfüllschraube reinigen'],
          ['Remove the plug', 'Schraube herausdrehen'],
          ['Fill in oil', 'Öl einfüllen'],
          ['Tighten the plug', 'Schraube anziehen'],
        ],
      },
    },
  ],
});

const lightCurtainTest = ({ lightCurtain }: DemoFiles): Procedure => ({
  _id: 'light-curtain-test',
  daysAgo: 4,
  avatar: [lightCurtain],
  title: { en: 'Test the light curtain', de: 'Lichtvorhang testen' },
  description: { en: 'Before every shift at the press.', de: 'Vor jeder Schicht an der Presse.' },
  voiceControl: true,
  steps: [
    {
      title: ['Clean the lenses', 'Optik reinigen'],
      text: [
        'Wipe sender and receiver with a soft, dry cloth.',
        'Sender und Empfänger mit einem weichen, trockenen Tuch abwischen.',
      ],
    },
    {
      title: ['Move the test rod', 'Prüfstab bewegen'],
      text: [
        'Move the rod slowly through the whole field. The lamp must stay red all the time.',
        'Den Stab langsam durch das ganze Feld führen. Die Leuchte muss die ganze Zeit rot bleiben.',
      ],
    },
    {
      type: 'Warning',
      title: ['If the lamp turns green', 'Wenn die Leuchte grün wird'],
      text: [
        'Do not use the press. Call the service center.',
        'Die Presse nicht benutzen. Das Servicecenter anrufen.',
      ],
    },
  ],
});

const BELT_DRAFT: Procedure = {
  _id: 'belt-tension',
  daysAgo: 1,
  isDraft: true,
  title: { en: 'Tension the conveyor belt' },
  description: { en: 'Draft: the values for line 4 are still missing.' },
  locales: ['en'],
  steps: [{ title: ['Measure the sag'], text: ['Measure midway between two rollers, with the belt empty.'] }],
};

export const procedures = (files: DemoFiles) => [
  filterChange(files),
  gearboxCheck(files),
  lightCurtainTest(files),
  BELT_DRAFT,
];
