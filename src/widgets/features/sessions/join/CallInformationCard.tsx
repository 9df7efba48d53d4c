import { Icon } from '../../../../ui/Icon.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { isServiceNumberCall, writeCallDate } from './joinRules.ts';
import type { InvitedCall } from './joinSlice.ts';

/** Which call it is: who calls, when, and what about. */
export function CallInformationCard({ call }: { call: InvitedCall }) {
  const { translationService } = useWidgets();
  const t = useTexts();
  const serviceID = useWidgetsState((state) => state.settings.serviceID);
  const { owner, title, short_description: summary, location } = call;

  const isCalled = isServiceNumberCall(call, serviceID);
  const named = (key: string) => t(`join.information.text.${key}`, { '{0}': owner.name });
  const details = [
    ['event', 'date', writeCallDate(call, translationService.getLanguage())],
    ['person', 'owner', owner.name],
    ['notes', 'summary', summary],
    ['place', 'location', location],
  ] as const;

  return (
    <section className="card join-card">
      <h1>{isCalled ? named('serviceTitle') : title || named('fallbackTitle')}</h1>
      {isCalled && <p>{named('serviceDisclaimer')}</p>}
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
    </section>
  );
}
