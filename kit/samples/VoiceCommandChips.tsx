import { useState, type FormEvent } from 'react';

import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';
import { createStandInSpeech } from '../../src/ui/voice/standInSpeech.ts';
import { usePhrases, VoiceContext } from '../../src/ui/voice/useVoice.ts';
import { VoiceCommandChips } from '../../src/ui/voice/VoiceCommandChips.tsx';
import { createVoiceCommandService } from '../../src/ui/voice/voiceCommandService.ts';

/**
 * `say` and `speech` belong together: the service hears only what this `say` utters.
 */
const { speech, say } = createStandInSpeech();
const service = createVoiceCommandService({ speech, getLanguage: () => 'en' });
service.init();

/**
 * A component of its own, so that its hooks run below the `VoiceContext` provider.
 */
function Document() {
  // A spoken page that is no number, or is 0, leaves the page as it is.
  const [page, setPage] = useState(1);
  const next = () => setPage((page) => page + 1);
  // Stops at page 1.
  const previous = () => setPage((page) => Math.max(1, page - 1));
  usePhrases({
    'Next page': next,
    'Previous page': previous,
    'Go to page*index': (spoken) => setPage((page) => Number.parseInt(spoken, 10) || page),
  });
  return (
    <>
      <p>Page {page}</p>
      <VoiceCommandChips
        tooltips={[['Next page', next], ['Previous page', previous], ['Go to page [...]']]}
      />
    </>
  );
}

export default function VoiceCommandChipsSample() {
  const [words, setWords] = useState('Go to page 12');
  const speak = (event: FormEvent) => {
    // Keeps the browser from submitting the form and reloading the page.
    event.preventDefault();
    say(words);
  };
  return (
    <VoiceContext value={service}>
      <form onSubmit={speak}>
        <StyledTextField
          label="What you say, then Enter"
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
      </form>
      <Document />
    </VoiceContext>
  );
}
