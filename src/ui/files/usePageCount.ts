import { useEffect, useEffectEvent, useState } from 'react';

import { useKit } from '../kit.ts';
import { pdfFolder } from '../viewer/pdfFrame.ts';
import { fileAddress } from './mediaFile.ts';

interface Question {
  id: string;
  /** Once the pages are counted, the step shows all of them. */
  setsRange: boolean;
}

/** Counts the pages of the document that a step shows. The answer outlasts the dialog that asked for it. */
export function usePageCount(
  inlineFile: string | null,
  setRange: (id: string, range: [number, number]) => void,
) {
  const { server } = useKit();
  const [question, count] = useState<Question>();
  const [answer, setAnswer] = useState({ id: '', pageCount: 0 });

  const take = useEffectEvent(({ id, setsRange }: Question, pageCount: number) => {
    setAnswer({ id, pageCount });
    if (setsRange && id === inlineFile) setRange(id, [1, pageCount]);
  });

  useEffect(() => {
    if (!question) return;
    let isLatest = true;
    import('./countPages.ts')
      .then(({ countPages }) => countPages(fileAddress(server, question.id), pdfFolder(server)))
      .then((pageCount) => isLatest && take(question, pageCount))
      // A document that cannot be read has no pages to choose from.
      .catch(() => {});
    return () => {
      isLatest = false;
    };
  }, [question, server]);

  return { pageCount: answer.id === inlineFile ? answer.pageCount : 0, count };
}
