import { useState } from 'react';

import type { KeptWork } from '../../protocol/bridge.ts';

const isBlank = (value: unknown) => typeof value === 'string' && !value.trim();

/**
 * Like `useState`, for what somebody writes: it is there again when its screen comes back, unless all was erased. Drop it
 * from `keptWork` once it was sent, or given up knowingly.
 */
export function useKept<Draft extends object>(
  keptWork: KeptWork,
  name: string,
  initial: Draft,
): [draft: Draft, change: (draft: Draft) => void] {
  const [draft, setDraft] = useState(() => ({ ...initial, ...keptWork.find<Draft>(name) }));
  return [
    draft,
    (next) => {
      setDraft(next);
      if (Object.values(next).every(isBlank)) keptWork.drop(name);
      else keptWork.keep(name, next);
    },
  ];
}
