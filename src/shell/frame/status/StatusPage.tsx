import type { ReactNode } from 'react';

import { Icon } from '../../../ui/Icon.tsx';

/** Why the client can't go on, and the way out. */
export function StatusPage({ icon, title, children }: { icon: string; title: string; children: ReactNode }) {
  return (
    <section className="card status-page">
      <Icon name={icon} size={56} />
      <h1>{title}</h1>
      {children}
    </section>
  );
}
