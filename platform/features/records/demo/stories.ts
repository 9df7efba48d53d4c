/** What a demo call was about. */
export interface Story {
  title: string;
  short_description: string;
  long_description?: string;
  location: string;
  tags: string[];
  /** The messages of the chat, in turns. The member in the field begins. */
  chat?: string[];
  pictures?: ('gauge' | 'seal' | 'plate')[];
  hasVideo?: boolean;
}

/** The newest first. The older calls tell them again, elsewhere and without their files. */
export const STORIES: Story[] = [
  {
    title: 'Press 4: pressure',
    short_description: 'Pressure drops during the holding phase',
    long_description:
      'The main cylinder lost 40 bar within a minute. The rod seal was torn at one side.\nSeal replaced, system bled; pressure holds at 180 bar.',
    location: 'Plant Kassel, hall 2',
    tags: ['hydraulics', 'seal', 'press'],
    chat: [
      'The gauge falls as soon as the valve closes.',
      'Please show me the piston rod from below.',
      'There is oil on it.',
      'Then it is the rod seal: part 4471-20, in the blue case.',
      'Fitted. It holds at 180 bar now.',
    ],
    pictures: ['gauge', 'seal', 'plate'],
    hasVideo: true,
  },
  {
    title: 'Größe der Dichtung',
    short_description: 'Welche Größe passt zum Zylinder?',
    long_description: 'Typenschild abgelesen, Dichtsatz 63/45 bestellt.',
    location: 'Werk Lübeck',
    tags: ['hydraulics', 'spare part'],
    chat: ['Die Größe steht nicht im Handbuch.', 'Bitte das Typenschild fotografieren.'],
    pictures: ['plate'],
  },
  { title: '', short_description: '', location: '', tags: [] },
  {
    title: 'Pump 2: ポンプの異音',
    short_description: 'Pump whines after the oil change',
    long_description: 'Air in the suction line. Clamp tightened, the noise is gone.',
    location: 'Nagoya',
    tags: ['pump', 'noise'],
    chat: [
      'ポンプから異音がします。',
      'Please check the clamp of the suction hose.',
      'It was loose. ありがとう!',
    ],
    pictures: ['gauge'],
  },
  {
    title: 'Conveyor belt drifts',
    short_description: 'Belt runs off to the left under load',
    long_description: 'Tail drum realigned by two turns of the left tensioner.',
    location: 'Warehouse Lyon',
    tags: ['conveyor', 'alignment'],
  },
  {
    title: 'Robot error E-214',
    short_description: 'Axis 3 loses its position',
    location: 'Plant Brno, cell 7',
    tags: ['robot', 'encoder'],
    chat: ['It comes back after every restart.', 'The encoder battery is flat. Change it with the power on.'],
  },
  {
    title: 'Gearbox runs hot',
    short_description: '85 °C at the output bearing',
    long_description: 'Oil level was too high and the shaft seal is worn. To be changed at the next service.',
    location: 'Quarry Carrara',
    tags: ['gearbox', 'seal'],
    pictures: ['seal', 'plate'],
  },
  {
    title: 'Lathe chatter marks',
    short_description: 'Poor finish on long shafts',
    location: 'Workshop Porto',
    tags: ['lathe'],
  },
  {
    title: 'Light curtain trips',
    short_description: 'Stops without anybody near it',
    long_description: 'A new steel cover reflected the beam. Covered with matt foil.',
    location: 'Plant Kassel, hall 1',
    tags: ['safety', 'press'],
    chat: ['Three stops this morning.', 'Has anything shiny been fitted near it?'],
  },
  {
    title: 'Yearly inspection',
    short_description: 'Walk through the checklist together',
    location: 'Plant Gdańsk',
    tags: ['inspection'],
  },
];
