import { useState, type KeyboardEvent } from 'react';

import { inLatinDigits } from '../../../shared/rules/serviceNumber.ts';
import type { State } from '../../../shared/state.ts';
import { useValue } from '../../hooks/useValue.ts';
import { Icon } from '../../icons/Icon.tsx';
import { Loader } from '../../notices/Loader.tsx';
import type { PdfPage } from './pdfPage.ts';

/** English until the embedding window brings the words of its language. */
export const englishWords = {
  previousPage: 'Previous page',
  nextPage: 'Next page',
  goToPage: 'Go to page',
  zoomOut: 'Zoom out',
  zoomIn: 'Zoom in',
  download: 'Download',
  print: 'Print',
  unreadable: 'This document could not be opened.',
  locked: 'This document is protected by a password and cannot be shown.',
  tryAgain: 'Try again',
};

export type PdfWords = typeof englishWords;

interface ToolProps {
  name: string;
  icon: string;
  className?: string;
  isDisabled?: boolean;
  onPress(): void | Promise<void>;
}

/** A tool whose work takes a while can't be started twice. */
function Tool({ name, icon, className, isDisabled = false, onPress }: ToolProps) {
  const [isBusy, setBusy] = useState(false);
  const press = async () => {
    setBusy(true);
    try {
      await onPress();
    } finally {
      setBusy(false);
    }
  };
  return (
    <button
      type="button"
      className={className}
      aria-label={name}
      title={name}
      aria-busy={isBusy}
      disabled={isDisabled || isBusy}
      onClick={press}
      vuzix-focus="true"
    >
      <Icon name={icon} />
    </button>
  );
}

export function Toolbar({ pdfPage, words }: { pdfPage: PdfPage; words: State<PdfWords> }) {
  const { page, pageCount, scale, failure } = useValue(pdfPage.view);
  const names = useValue(words);
  const [typed, setTyped] = useState<string>();

  const leave = () => {
    if (typed) pdfPage.showPage(Number.parseInt(inLatinDigits(typed), 10));
    setTyped(undefined);
  };
  const answerKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, currentTarget } = event;
    if (key === 'Enter') currentTarget.blur();
    if (key !== 'Escape' || typed === undefined) return;
    // Only what was typed is given up, not the document.
    event.preventDefault();
    setTyped(undefined);
  };

  if (failure) {
    return (
      <p role="alert" className="failure">
        <Icon name={failure === 'locked' ? 'lock' : 'error_outline'} size={48} />
        {names[failure]}
        {failure === 'unreadable' && (
          <button type="button" onClick={pdfPage.openAgain} vuzix-focus="true">
            {names.tryAgain}
          </button>
        )}
      </p>
    );
  }
  const isEmpty = pageCount === 0;
  return (
    <div role="toolbar" className="toolbar">
      {isEmpty && <Loader size="big" />}
      <Tool
        name={names.previousPage}
        icon="keyboard_arrow_up"
        className="step"
        isDisabled={page <= 1}
        onPress={() => pdfPage.showPage(page - 1)}
      />
      <Tool
        name={names.nextPage}
        icon="keyboard_arrow_down"
        className="step"
        isDisabled={page >= pageCount}
        onPress={() => pdfPage.showPage(page + 1)}
      />
      <input
        aria-label={names.goToPage}
        inputMode="numeric"
        disabled={isEmpty}
        value={typed ?? page}
        onChange={({ target }) => setTyped(target.value)}
        onFocus={({ target }) => target.select()}
        onBlur={leave}
        onKeyDown={answerKey}
      />
      <span className="count">/ {pageCount}</span>
      <span className="gap" />
      <Tool name={names.zoomOut} icon="remove" isDisabled={isEmpty} onPress={() => pdfPage.zoomOut()} />
      <span className="scale">{Math.round(scale * 100)}%</span>
      <Tool name={names.zoomIn} icon="add" isDisabled={isEmpty} onPress={() => pdfPage.zoomIn()} />
      <span className="gap" />
      <Tool name={names.download} icon="download" isDisabled={isEmpty} onPress={() => pdfPage.download()} />
      {names.print && (
        <Tool name={names.print} icon="print" isDisabled={isEmpty} onPress={() => pdfPage.print()} />
      )}
    </div>
  );
}
