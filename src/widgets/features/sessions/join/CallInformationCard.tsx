import { useState, type ReactNode } from 'react';

import type { CallInvitation } from '../../../../protocol/sessions.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { descriptionOf, writeCallDate } from '../callFacts.ts';
import { PreviewPicture } from '../PreviewPicture.tsx';
import { isServiceNumberCall } from './joinRules.ts';
import type { InvitedCall } from './joinSlice.ts';

/** Which call it is: who calls, when, what about, and who else is asked. */
export function CallInformationCard({ call, inviteID }: { call: InvitedCall; inviteID: string }) {
  const { translationService } = useWidgets();
  const t = useTexts();
  const serviceID = useWidgetsState((state) => state.settings.serviceID);
  const isExternal = useWidgetsState((state) => !state.user.me.user);
  const { title, short_description: summary, location } = call;

  const owner = call.owner?.name ?? '';
  const isSNPW = isServiceNumberCall(call, serviceID);
  const named = (key: string) => t(`join.information.text.${key}`, { '{0}': owner });
  const description = descriptionOf(call);
  const invitations = isExternal ? [] : (call.invitations ?? []).filter(({ user, email }) => user || email);
  const details = [
    ['event', 'date', writeCallDate(call, translationService.getLanguage())],
    ['person', 'owner', owner],
    ['notes', 'summary', summary],
    ['place', 'location', location],
  ] as const;

  return (
    <section className="card join-card">
      <h1>{isSNPW ? named('serviceTitle') : title || named('fallbackTitle')}</h1>
      {isSNPW && <p>{named('serviceDisclaimer')}</p>}
      <PreviewPicture call={call} inviteID={inviteID} />
      <dl className="join-details">
        {details.map(
          ([icon, key, value]) =>
            value && (
              <div key={key}>
                <Icon name={icon} />
                <dt>{named(key)}</dt>
                <dd>{value}</dd>
              </div>
            ),
        )}
      </dl>
      <div className="join-sections">
        {description && (
          <Section title={named('description')}>
            <StoredHtml html={description} />
          </Section>
        )}
        {invitations.length > 0 && (
          <Section title={`${named('invitations')} (${invitations.length})`}>
            <ul className="join-invitations">{invitations.map(invitationChip)}</ul>
          </Section>
        )}
      </div>
    </section>
  );
}

function invitationChip({ user, email }: CallInvitation, index: number) {
  return (
    <li key={index}>
      {user && <span aria-hidden>{Array.from(user.name ?? '')[0]?.toUpperCase()}</span>}
      {user ? user.name : email}
    </li>
  );
}

/** Its content, and the code that it needs, come when it is opened. */
function Section({ title, children }: { title: string; children: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>
        {title}
        <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
      </summary>
      {isOpen && children}
    </details>
  );
}
