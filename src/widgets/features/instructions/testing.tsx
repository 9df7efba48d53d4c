/** For tests: a screen of instructions on the real core, in English, with a server and a speaker that the test plays. */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { onTestFinished, vi } from 'vitest';

import type { Instruction, InstructionStep, MultipleChoice } from '../../../protocol/instructions.ts';
import type { UserRecord } from '../../../protocol/user.ts';
import { KitContext, useKit, type Kit } from '../../../ui/kit.ts';
import { createStandInSpeech } from '../../../ui/voice/standInSpeech.ts';
import { installStandInSynthesis } from '../../../ui/voice/standInSynthesis.ts';
import { VoiceContext } from '../../../ui/voice/useVoice.ts';
import { createVoiceCommandService } from '../../../ui/voice/voiceCommandService.ts';
import { startWidgets } from '../../app/testing.ts';
import { featuresSlice, meSlice } from '../../app/user/userSlice.ts';
import { useTexts, WidgetsContext } from '../../app/useWidgets.ts';

export const aStep = (title: string, change: Partial<InstructionStep> = {}): InstructionStep => ({
  id: `editor ${title}`,
  _id: title,
  title: { en: title },
  type: 'Basic',
  confirmation: false,
  content: {},
  multiplechoice: null,
  files: [],
  inlineFile: '',
  inlineFilePageRange: [],
  ...change,
});

/** A question with the answers A, B and C, of which `correct` names the right ones. */
export const aQuestion = (correct: string, change: Partial<MultipleChoice> = {}): MultipleChoice => ({
  question: {},
  answers: [...'ABC'].map((id) => ({ id, title: { en: id }, correct: correct.includes(id) })),
  choices: correct.length,
  multVariant: 'normal',
  mustBeCorrect: false,
  ...change,
});

/** Eve's, through whose eyes the tests look. */
export const anInstruction = (title: string, change: Partial<Instruction> = {}): Instruction => ({
  _id: title,
  creator: { _id: 'eve', name: 'Eve' },
  date: '2024-04-05T12:00:00.000Z',
  avatar: [],
  title: { en: title },
  description: {},
  steps: [aStep('One')],
  sharedWithUsers: [],
  sharedWithTeams: [],
  voiceControl: false,
  locales: ['en'],
  localesInEdit: [],
  ...change,
});

function WithKit({ kit, children }: { kit: Partial<Kit>; children: ReactNode }) {
  return <KitContext value={{ ...useKit(), t: useTexts(), ...kit }}>{children}</KitContext>;
}

/**
 * The server's answers by method and path below "/api/". A number is a refusal's status; what isn't named gets no
 * answer. A function is asked anew each time, with what was sent.
 */
type Answers = Record<string, unknown>;

export async function showScreen(part: ReactNode, answers: Answers = {}, kit: Partial<Kit> = {}) {
  onTestFinished(() => {
    cleanup();
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Sorting by drag misses a doctype, which the test's document lacks.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  installStandInSynthesis();

  const sent: Record<string, unknown> = {};
  vi.stubGlobal('fetch', async (address: string, { method, body }: { method: string; body?: string }) => {
    const request = `${method} ${new URL(address).pathname.replace('/api/', '')}`;
    sent[request] = body && JSON.parse(body);
    const given = answers[request];
    const answer = await (typeof given === 'function' ? given(sent[request]) : given);
    if (answer === undefined) throw new TypeError('Failed to fetch');
    return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer);
  });
  const saved: string[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download);
  });

  const { widgets, shell } = startWidgets();
  const kept = new Map<string, object>();
  shell.send('communication:data', {
    keptWork: {
      names: () => [...kept.keys()],
      find: (name: string) => kept.get(name),
      keep: (name: string, work: object) => kept.set(name, work),
      drop: (name: string) => kept.delete(name),
    },
  });
  const { dispatch } = widgets.widgetsStore;
  await widgets.translationService.dynamicallyImportTranslations('en');
  const user: UserRecord = { _id: 'eve', name: 'Eve', email: 'eve@example.com', role: 'expert' };
  dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
  const optional = { PRODUCTS_CARE: { isEnabled: true, hasToBeRole: [] } };
  dispatch(featuresSlice.action('FEATURES/FEATURES_INIT', { featureList: { optional } }));

  const ear = createStandInSpeech();
  const voice = createVoiceCommandService({ speech: ear.speech, getLanguage: () => 'en' });
  const wrapper = ({ children }: { children: ReactNode }) => (
    <WidgetsContext value={widgets}>
      <Provider store={widgets.widgetsStore}>
        <VoiceContext value={voice}>
          <WithKit kit={kit}>{children}</WithKit>
        </VoiceContext>
      </Provider>
    </WidgetsContext>
  );
  const { rerender, unmount } = render(part, { wrapper });

  return {
    widgets,
    shell,
    kept,
    sent,
    saved,
    ear,
    rerender,
    unmount,
    say: (words: string) => act(async () => ear.say(words)),
  };
}

export const button = (name: string | RegExp) => screen.findByRole<HTMLButtonElement>('button', { name });

export async function press(...names: (string | RegExp)[]) {
  for (const name of names) fireEvent.click(await button(name));
}
