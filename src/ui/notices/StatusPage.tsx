import type { ComponentProps, ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { Loader } from './Loader.tsx';
import { useRetry } from './useRetry.ts';

import './statusPage.css';

interface StatusPageProps {
  /** Without one the page waits for something. */
  icon?: string;
  code?: number;
  /** A small line above the title. */
  subject?: string;
  title: string;
  text?: string;
  /** More than a sentence can say. */
  children?: ReactNode;
  /** The likeliest first. */
  waysOut: ReactNode;
  footnote?: string;
  /** "main" where no frame stands around it. */
  as?: 'main' | 'section';
}

/** Stands where a page can't: says why, and offers the way out. */
export function StatusPage(props: StatusPageProps) {
  const { icon, code, subject, title, text, children, waysOut, footnote, as: Page = 'section' } = props;
  return (
    <Page className="status-page">
      <div className="card">
        <div className="http-status-code">
          {icon ? <Icon name={icon} className="http-status-code-icon" /> : <Loader size="small" />}
          {code}
        </div>
        <div className="status-page-words" role={icon ? 'alert' : 'status'}>
          {subject && <small>{subject}</small>}
          <h1>{title}</h1>
          {text && <p>{text}</p>}
        </div>
        {children}
        <div className="status-page-ways">{waysOut}</div>
        {footnote && <small>{footnote}</small>}
      </div>
    </Page>
  );
}

export function WayOut({ isPrimary = true, ...props }: ComponentProps<'button'> & { isPrimary?: boolean }) {
  return (
    <button
      type="button"
      className={isPrimary ? 'button is-primary' : 'button'}
      vuzix-focus="true"
      {...props}
    />
  );
}

/** A line that comes back presses it, too. `children` stand in where the texts may not have come either. */
export function TryAgain({ retry, children }: { retry(): void; children?: ReactNode }) {
  const { t } = useKit();
  useRetry(retry);
  return <WayOut onClick={retry}>{children ?? t('general.button.tryAgain')}</WayOut>;
}
