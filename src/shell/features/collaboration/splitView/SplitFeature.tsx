import { use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { SetModal } from '../../../../ui/dialogs/setModal.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { InDialog } from '../../../core/overlays/dialogs.ts';
import { layoutOf, type Layout, type Place } from '../../../core/overlays/sight.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { classesOf, type Side } from './layouts.ts';
import { createSplitFeature } from './splitService.ts';

import './splitFeature.css';

/** Lets the plain full-screen dialog around it share the screen with the conference, on `side`. */
export function SplitFeature({ side = 'left' }: { side?: Side }) {
  const { callControl, dialogs, feature, sessionControl } = useShell();
  const splitFeature = useService(createSplitFeature);
  const [isEnabled] = useState(() => feature.isEnabled('SPLITVIEW'));
  const { id, wish: former, place } = use(InDialog);
  const isTight = place?.isTight === true;
  const [choice, choose] = useState<Layout>('both');
  const [known, note] = useState(former);
  if (former !== known) {
    note(former);
    // Escape has led out of the tool.
    if (former === 'conference') choose(former);
  }
  const { isAlone } = useValue(sessionControl.live);
  const members = useValue(callControl.members);
  // A member who left without a goodbye still stands among the members.
  const hasCompany = !isAlone && members.some((member) => !callControl.isOwn(member));
  const wish = isEnabled && hasCompany ? choice : undefined;
  useLayoutEffect(() => dialogs.wish(id, wish), [dialogs, id, wish]);

  // The tool would cover what another member begins to show, such as their screen.
  const seen = useRef(sessionControl.live.get());
  const showPicture = useEffectEvent(() => {
    const now = sessionControl.live.get();
    const { sender, picture } = now;
    // A picture that comes back after a break is no news, nor is the camera after a screen.
    if (!sender) return;
    const isNews =
      sender !== seen.current.sender || (picture !== seen.current.picture && picture !== 'camera');
    seen.current = now;
    const isOther = members.some((member) => member.id === sender && !callControl.isOwn(member));
    if (isNews && isTight && isOther) choose('conference');
  });
  useEffect(() => sessionControl.live.watch(() => showPicture()), [sessionControl]);

  useEffect(() => {
    if (!isEnabled) return;
    splitFeature.start();
    return splitFeature.end;
  }, [isEnabled, splitFeature]);

  if (!place || place.isAside || !wish) return null;
  return <SplitBar side={side} place={place} layout={layoutOf(place, wish)} onChoose={choose} />;
}

interface SplitBarProps {
  side: Side;
  place: Place;
  layout: Layout;
  onChoose(layout: Layout): void;
}

function SplitBar({ side, place, layout, onChoose }: SplitBarProps) {
  const t = useTexts();
  const setModal = use(SetModal);
  const { isTight, mayFill } = place;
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
    const isLeft = layout === 'conference' && dialog.contains(document.activeElement);
    // What had the focus is gone, hidden or disabled now, and the keys would be lost with it.
    if (isLeft || (wasPressed.current && layout !== 'both'))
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
    const isOff = layout === next || (next === 'dialog' && !mayFill);
    const label = t('directive.split-feature.label.switch');
    return (
      !(isTight && isOff) && (
        <IconButton
          icon={icon}
          // When there are two buttons, each says where it leads.
          label={isTight ? label : `${label}: ${t(`directive.split-feature.label.${next}`)}`}
          disabled={isOff}
          onClick={() => choose(next)}
          // Who may not close the tool for all gets out of it here. Else its own button comes first.
          {...(next === 'conference' && wayOut)}
        />
      )
    );
  };

  return (
    <div
      ref={bar}
      className={`split-feature-bar dark-mode is-${side} ${isTight ? 'split-feature-mobile' : ''}`}
    >
      {switchTo('dialog', 'navigation:switch_left')}
      {!isTight && (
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
