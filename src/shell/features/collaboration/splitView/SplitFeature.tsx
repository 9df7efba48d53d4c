import { use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { sayOf } from '../../../../shared/texts/texts.ts';
import { isWriting } from '../../../../ui/dialogs/focusedControl.ts';
import { SetModal } from '../../../../ui/dialogs/setModal.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { shownName } from '../../../core/call/partyOf.ts';
import { isCallSmall } from '../../../core/isSmallScreen.ts';
import { layoutOf, type Layout } from '../../../core/overlays/layout.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { classesOf, waitsForWriter, type Side } from './layouts.ts';
import { createSplitFeature } from './splitService.ts';

import '../../../../ui/notices/notice.css';
import './splitFeature.css';

interface SplitFeatureProps {
  /** Names what the dialog shows. */
  title: string;
  side?: Side;
}

/** Lets the plain full-screen dialog around it share the screen with the conference, on `side`. */
export function SplitFeature({ title, side = 'left' }: SplitFeatureProps) {
  const { callControl, dialogs, feature, platform, sessionControl, texts, toast } = useShell();
  const splitFeature = useService(createSplitFeature);
  const [isEnabled] = useState(() => feature.isEnabled('SPLITVIEW'));
  const asking = useValue(dialogs.asking);
  // Beside the tool only the conference fits, not another dialog that lies between them.
  const isAboveOther = useValue(dialogs.open)[0]?.options.keepsWork === true;
  const isSmall = isCallSmall(platform, useWindowSize().width) || (isAboveOther && !asking);
  // If the dialog would cover a sentence that somebody is writing, it waits for their first wish.
  const [wish, setWish] = useState<Layout | undefined>(() => {
    const coversWriter = !isEnabled && isWriting() && document.activeElement?.closest('.rc-wrapper');
    return coversWriter || waitsForWriter(platform) ? undefined : 'both';
  });
  const isWaiting = !wish;
  const layoutFor = (wish: Layout) => layoutOf({ wish, isSmall, asking, isShared: true });
  const { isAlone, sender } = useValue(sessionControl.live);
  const members = useValue(callControl.members);
  // A member who left without a goodbye still stands among the members.
  const company = isAlone ? [] : members.filter((member) => !callControl.isOwn(member));
  const hasCompany = company.length > 0;
  const last = useRef(company[0]);
  // On a small screen the tool would cover what another member begins to show, such as their screen. A picture that comes
  // back after a break is not new.
  const [knownSender, setKnownSender] = useState(sender);
  if (sender && sender !== knownSender) {
    setKnownSender(sender);
    if (isSmall && wish && company.some(({ id }) => id === sender)) setWish('conference');
  }

  useEffect(() => {
    if (!isEnabled) return;
    splitFeature.start();
    return splitFeature.end;
  }, [isEnabled, splitFeature]);

  // The conference screen tells it, too, but lies below this dialog by then.
  const tellOfLeaving = useEffectEvent((name: string) => {
    const text = texts.t('dialog.contacts.incomingCall.notification.notAvailableAnymore');
    if (callControl.getCallID()) toast.show({ text: sayOf(shownName(texts.t, name), text) });
  });
  useEffect(() => {
    if (!hasCompany && last.current) tellOfLeaving(last.current.name);
    last.current = company[0];
  });

  if (!isWaiting && !(isEnabled && hasCompany)) return null;
  return (
    <SplitBar
      side={side}
      layout={layoutFor(wish ?? 'conference')}
      isMobile={isSmall}
      waiting={isWaiting ? title : undefined}
      isOffered={(next) => layoutFor(next) === next}
      onChoose={setWish}
    />
  );
}

interface SplitBarProps {
  side: Side;
  layout: Layout;
  /** The screen is too small for both at once. */
  isMobile: boolean;
  /** The name of a dialog that nobody has looked at yet. */
  waiting?: string;
  isOffered(layout: Layout): boolean;
  onChoose(layout: Layout): void;
}

function SplitBar({ side, layout, isMobile, waiting, isOffered, onChoose }: SplitBarProps) {
  const t = useTexts();
  const setModal = use(SetModal);
  const bar = useRef<HTMLDivElement>(null);
  const wasPressed = useRef(false);

  useLayoutEffect(() => {
    const dialog = bar.current?.closest('.dialog-window');
    const conference = document.querySelector('.rc-wrapper');
    if (!dialog || !conference) return;
    const classes = classesOf(layout, side);
    dialog.classList.add('split-support', classes.dialog);
    conference.classList.add('split-support', classes.conference);
    setModal(layout === 'dialog');
    // The button that was pressed is gone or disabled now, and the keys would be lost with it.
    if (wasPressed.current && layout !== 'both')
      bar.current?.querySelector<HTMLElement>('button:not(:disabled)')?.focus();
    return () => {
      dialog.classList.remove(classes.dialog);
      conference.classList.remove(classes.conference);
      setModal(true);
    };
  }, [layout, side, setModal]);

  const choose = (next: Layout) => {
    wasPressed.current = true;
    onChoose(next);
  };
  const switchTo = (next: Layout, icon: string) => {
    const isOff = layout === next || !isOffered(next);
    const label = t('directive.split-feature.label.switch');
    return (
      !(isMobile && isOff) && (
        <IconButton
          icon={icon}
          // When there are two buttons, each says where it leads.
          label={isMobile ? label : `${label}: ${t(`directive.split-feature.label.${next}`)}`}
          disabled={isOff}
          onClick={() => choose(next)}
        />
      )
    );
  };

  if (waiting) {
    return (
      <div ref={bar} className="split-feature-notice dark-mode">
        <output>
          {isOffered('dialog') && (
            <button type="button" className="notice appears" onClick={() => choose('dialog')}>
              {waiting} <strong>{t('views.notifications.service.action.show')}</strong>
            </button>
          )}
        </output>
      </div>
    );
  }

  return (
    <div
      ref={bar}
      className={`split-feature-bar dark-mode is-${side} ${isMobile ? 'split-feature-mobile' : ''}`}
    >
      {switchTo('dialog', 'navigation:switch_left')}
      {!isMobile && (
        <IconButton
          icon="device:splitscreen"
          label={t('directive.split-feature.label.both')}
          className="split-feature-both"
          onClick={() => choose('both')}
        />
      )}
      {switchTo('conference', 'navigation:switch_right')}
    </div>
  );
}
