import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { findSpoken } from './phrases.ts';
import { browserSpeech } from './speech.ts';
import { createStandInSpeech } from './standInSpeech.ts';
import { createVoiceCommandService } from './voiceCommandService.ts';

describe('findSpoken', () => {
  const phrases = [
    'Next',
    'Next page',
    'Go to page*index',
    'İleri',
    '转到页面*index',
    'برو به صفحه*index',
    'ถัดไป',
    '일시 정지',
  ];
  const entries = phrases.map((phrase) => ({ phrase }));

  it.each([
    { said: ['next'], language: 'en-GB', phrase: 'Next', spoken: '' },
    { said: ['Next page.'], language: 'en-GB', phrase: 'Next page', spoken: '' },
    { said: ['necks', 'next'], language: 'en-GB', phrase: 'Next', spoken: '' },
    { said: ['go to page 12'], language: 'en-GB', phrase: 'Go to page*index', spoken: '12' },
    { said: ['go to page two', 'go to page 2'], language: 'en-GB', phrase: 'Go to page*index', spoken: '2' },
    { said: ['ileri'], language: 'tr-TR', phrase: 'İleri', spoken: '' },
    { said: ['转到页面3'], language: 'zh-CN', phrase: '转到页面*index', spoken: '3' },
    { said: ['برو به صفحه ۱۲'], language: 'fa-IR', phrase: 'برو به صفحه*index', spoken: '12' },
    { said: ['ถัดไป'], language: 'th-TH', phrase: 'ถัดไป', spoken: '' },
    { said: ['일시정지'], language: 'ko-KR', phrase: '일시 정지', spoken: '' },
    { said: ['go to page'], language: 'en-GB' },
    { said: ['what comes next'], language: 'en-GB' },
    { said: ['…'], language: 'en-GB' },
  ])('hears $phrase in $said', ({ said, language, phrase, spoken }) => {
    const found = findSpoken(entries, said, language);
    expect([found?.entry.phrase, found?.spoken]).toEqual([phrase, spoken]);
  });
});

describe('voiceCommandService', () => {
  function start(language = 'en') {
    const standIn = createStandInSpeech();
    const service = createVoiceCommandService({ speech: standIn.speech, getLanguage: () => language });
    const told = vi.fn();
    service.registerChangedCallback('chips', told);
    return { ...standIn, service, told };
  }

  it.each([
    ['en', 'en-GB'],
    ['es', 'es-ES'],
    ['cn', 'zh-CN'],
    ['tw', 'zh-TW'],
    ['zh-TW', 'zh-TW'],
  ])('listens to people who use the client in %s in %s', (language, expected) => {
    const { service, getLanguage } = start(language);
    service.init();
    expect(getLanguage()).toBe(expected);
  });

  it('keeps the phrases through a pause and forgets them at the end', () => {
    const { service, say, told } = start();
    const next = vi.fn();
    service.init();
    service.add({ Next: next });
    service.abort();
    say('next');
    expect(next).not.toHaveBeenCalled();
    expect(service.isEnabled()).toBe(false);

    service.resume();
    say('next');
    expect(next).toHaveBeenCalledOnce();

    service.stop();
    expect(service.getCommands()).toEqual([]);
    expect(service.isEnabled()).toBe(false);
    expect(told).toHaveBeenCalledTimes(4);
  });

  it('removes every entry of a text, and one listener of an id', () => {
    const { service, told } = start();
    const second = vi.fn();
    service.registerChangedCallback('chips', second);
    service.add({ Next: vi.fn() });
    service.add({ Next: vi.fn(), Back: vi.fn() });
    expect(service.getCommands()).toEqual(['Next', 'Next', 'Back']);
    service.remove(['Next']);
    expect(service.getCommands()).toEqual(['Back']);

    service.unregisterChangedCallback('chips');
    service.init();
    expect(told).not.toHaveBeenCalled();
    expect(second).toHaveBeenCalledOnce();
  });

  it('is off again when the microphone is refused', () => {
    const { service, refuse, told } = start();
    service.init();
    refuse();
    expect(service.isEnabled()).toBe(false);
    expect(told).toHaveBeenCalledTimes(2);
  });

  it('stays silent where nobody can listen', () => {
    const service = createVoiceCommandService({ speech: null, getLanguage: () => 'en' });
    service.add({ Next: vi.fn() });
    service.init();
    expect([service.getCommands(), service.isEnabled()]).toEqual([[], false]);
  });
});

describe('the browser’s recogniser', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  class Recognition extends EventTarget {
    static last: Recognition;
    lang = '';
    start = vi.fn();
    abort = vi.fn();
    constructor() {
      super();
      Recognition.last = this;
    }
    tell(type: string, details = {}) {
      this.dispatchEvent(Object.assign(new Event(type), details));
    }
  }
  const document = Object.assign(new EventTarget(), { hidden: false });
  const view = { webkitSpeechRecognition: Recognition, navigator: { onLine: true }, document };
  const speech = browserSpeech(view as unknown as Window)!;

  it('hears one utterance after the other, without hurry while it is offline', () => {
    const onHeard = vi.fn();
    const stop = speech.listen('de-DE', onHeard, vi.fn());
    const recognition = Recognition.last;
    recognition.tell('result', {
      resultIndex: 0,
      results: [[{ transcript: 'weiter' }, { transcript: 'leiter' }]],
    });
    expect(onHeard).toHaveBeenCalledWith(['weiter', 'leiter']);

    recognition.tell('error', { error: 'network' });
    recognition.tell('end');
    vi.advanceTimersByTime(999);
    expect(recognition.start).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(1);
    expect(recognition.start).toHaveBeenCalledTimes(2);

    recognition.tell('end');
    stop();
    vi.runAllTimers();
    expect(recognition.start).toHaveBeenCalledTimes(2);
    expect(recognition.abort).toHaveBeenCalled();
  });

  it('hears nothing while the page is out of sight', () => {
    const stop = speech.listen('de-DE', vi.fn(), vi.fn());
    const { start, abort } = Recognition.last;
    const show = (isShown: boolean) => {
      document.hidden = !isShown;
      document.dispatchEvent(new Event('visibilitychange'));
    };
    show(false);
    expect(abort).toHaveBeenCalledOnce();
    Recognition.last.tell('end');
    vi.runAllTimers();
    expect(start).toHaveBeenCalledTimes(1);
    show(true);
    expect(start).toHaveBeenCalledTimes(2);
    stop();
  });

  it.each([
    ['not-allowed', 1],
    ['network', 5],
  ])('gives up when it never hears: %s', (error, tries) => {
    const onRefused = vi.fn();
    speech.listen('de-DE', vi.fn(), onRefused);
    for (let count = 1; count <= tries; count++) {
      expect(onRefused).not.toHaveBeenCalled();
      Recognition.last.tell('error', { error });
      Recognition.last.tell('end');
      vi.runAllTimers();
    }
    expect(onRefused).toHaveBeenCalledOnce();
    expect(Recognition.last.start).toHaveBeenCalledTimes(tries);
  });
});
