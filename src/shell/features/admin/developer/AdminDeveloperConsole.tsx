import { memo, useRef } from 'react';

import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { DevelopmentLogs, LogLine } from './developmentLogs.ts';
import { useLogUpdates } from './useLogUpdates.ts';

import './developer.css';

interface Locals {
  developmentLogKey?: string;
  developmentLogs?: DevelopmentLogs;
}

/** What one client writes, as it comes. */
export default function AdminDeveloperConsole({
  locals: { developmentLogKey = '', developmentLogs },
  close,
}: DialogProps<Locals>) {
  const t = useTexts();
  const end = useRef<HTMLDivElement>(null);
  useLogUpdates();
  const scrollDown = () => end.current?.scrollIntoView({ block: 'end' });
  return (
    <DialogFrame
      title={`${t('admin.developer.console.title')} (${developmentLogKey})`}
      className="development-log"
      onClose={close}
    >
      {developmentLogs?.get(developmentLogKey)?.map((page) => (
        <Page key={page[0]!.number} lines={page} />
      ))}
      <div ref={end} />
      <IconButton
        icon="navigation:arrow_downward"
        label={t('admin.developer.console.scrollDown')}
        onClick={scrollDown}
      />
    </DialogFrame>
  );
}

const Page = memo(function Page({ lines }: { lines: LogLine[] }) {
  return (
    <div className="development-page">
      {lines.map((line) => (
        <p key={line.number} className={`is-${line.type}`}>
          {[line.time, ...line.lines].join(' ')}
        </p>
      ))}
    </div>
  );
});
