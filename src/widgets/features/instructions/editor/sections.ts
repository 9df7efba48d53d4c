import type { InstructionStep } from '../../../../protocol/instructions.ts';

/** The parts of a step's card that can be shown, each with the last word of its toggle's text key. */
export const SECTIONS = [
  { id: 'text', text: 'text', icon: 'notes' },
  { id: 'type', text: 'note', icon: 'announcement' },
  { id: 'files', text: 'file', icon: 'attach_file' },
  { id: 'multipleChoice', text: 'multipleChoice', icon: 'ballot' },
] as const;

export type Section = (typeof SECTIONS)[number]['id'];

export type ShownSections = Record<Section, boolean>;

/** A card begins with the sections that have something in them. */
export const filledSections = (step: InstructionStep, locale: string): ShownSections => ({
  text: Boolean(step.content[locale]),
  type: step.type !== 'Basic',
  files: step.files.length > 0,
  multipleChoice: Boolean(step.multiplechoice),
});

/** The last word of each type's text key, and its sign. */
export const STEP_LOOKS = {
  Basic: { text: 'regular', icon: 'check_circle' },
  Note: { text: 'note', icon: 'info' },
  Warning: { text: 'warning', icon: 'warning' },
} as const;
