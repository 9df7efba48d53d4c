import { createContext, use, type ReactNode } from 'react';

/** The title of the view that the console shows. */
export const ViewTitle = createContext('');

interface ViewFrameProps {
  /** Buttons beside the title: `bar-button`, the main one `is-primary` and last. */
  actions?: ReactNode;
  children: ReactNode;
}

/** What every view of the console stands in. */
export function ViewFrame({ actions, children }: ViewFrameProps) {
  return (
    <section className="console-view">
      <header>
        <h2>{use(ViewTitle)}</h2>
        {actions}
      </header>
      {children}
    </section>
  );
}
