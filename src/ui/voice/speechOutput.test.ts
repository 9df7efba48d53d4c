// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { createSpeechOutputService } from './speechOutputService.ts';
import { installStandInSynthesis } from './standInSynthesis.ts';

const VALVE = 'Close the valve at the lower end of the tank, which is hot, before you go on.';
const TANK = '请关闭储罐下端的阀门，然后再继续操作。';

function read(text: string, language = 'en') {
  installStandInSynthesis();
  const speak = vi.spyOn(window.speechSynthesis, 'speak');
  const service = createSpeechOutputService();
  const ended = vi.fn();
  service.registerOnEnd(ended);
  service.init(text, language);
  service.speak();
  const begun = () => speak.mock.calls.map(([utterance]) => utterance);
  return {
    service,
    ended,
    said: () => begun().map((utterance) => utterance.text.trim()),
    /** Browsers tell it when they like, also of a text that was broken off. */
    endOf: (place: number) => begun()[place]!.dispatchEvent(new Event('end')),
  };
}

it.each([
  ['short', 'en', ['Take oil, e.g. No. 5. Then open the lid.']],
  ['of some sentences', 'en', [VALVE, `${VALVE} Then open the lid.`]],
  ['of one long sentence', 'en', [`${'oil '.repeat(30)}and,`, 'oil '.repeat(20).trim()]],
  ['without any point', 'en', [37, 13].map((words) => 'oil '.repeat(words).trim())],
  ['without blanks', 'cn', [TANK.repeat(2), TANK]],
])('reads a text to its end, in parts that no voice breaks off: one %s', (_, language, parts) => {
  const { said, ended, endOf } = read(parts.join(language === 'cn' ? '' : ' '), language);
  for (const place of parts.keys()) {
    expect(ended).not.toHaveBeenCalled();
    endOf(place);
  }
  expect(said()).toEqual(parts);
  expect(ended).toHaveBeenCalledTimes(1);
});

it('goes on after a pause with the part that it broke off, whenever the browser tells of its end, or never', () => {
  const { service, said, ended, endOf } = read([VALVE, VALVE, 'Open the lid.'].join(' '));
  endOf(0);
  const last = `${VALVE} Open the lid.`;
  service.pause();
  endOf(1);
  expect(said()).toEqual([VALVE, last]);
  service.resume();
  endOf(1);
  expect(said()).toEqual([VALVE, last, last]);
  expect(ended).not.toHaveBeenCalled();
  endOf(2);
  expect(ended).toHaveBeenCalledTimes(1);
});

it('stays silent after a stop, though the browser tells of the end of what it broke off', () => {
  const { service, said, endOf } = read(`${VALVE} ${VALVE}`);
  service.cancel();
  endOf(0);
  expect(said()).toEqual([VALVE]);
});
