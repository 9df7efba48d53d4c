/*
 * Draws the main menu from two sources: lists that say which entries stand where, and a snapshot
 * of the login, the page and the call. The snapshot is taken anew on each render and handed to the
 * rules in navigation.ts, which hide or disable single entries. Groups that depend on the
 * conference page alone use a simpler check. MenuEntries does the drawing for every group.
 */
import { useValue } from '../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { Place } from '../../components/Place.tsx';
import { addedMenuEntries } from '../../core/buildProfile.ts';
import type { Shell } from '../../core/shell.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { UserIcon } from '../bars/UserIcon.tsx';
import { MenuEntries } from './MenuEntries.tsx';
import { isDisabledEntry, isHiddenEntry, menuLists, type MenuSituation } from './navigation.ts';
import { SoundSwitch } from './SoundSwitch.tsx';

import './sideNavigation.css';

/**
 * Collects plain values from the shell, so that the rules in navigation.ts need no shell and can
 * be tested with simple objects. It subscribes to nothing itself: the values are those of the
 * moment of rendering. The caller passes the recording flag in because it reads that through
 * hooks.
 */
function situationOf(
  { auth, callControl, router, sessionControl }: Shell,
  isRecordingRequested: boolean,
): MenuSituation {
  // Somebody alone in a call gives `isInCall` true and `members` 1, which disables SCHEDULING;
  // with a second member it is enabled again.
  return {
    isLoggedIn: auth.isLoggedIn(),
    // The feature that was opened last may be a dialog that has closed since.
    isConferencePage: router.current.get()?.name === 'conference',
    isInCall: callControl.getCallID() !== '',
    members: callControl.getCallMembers().length,
    isWhiteboardBlocked: isRecordingRequested || callControl.getIsCadViewerOpen(),
    isRestricted: sessionControl.live.get().isRestricted === true,
  };
}

/** The main menu. */
export default function SideNavigation() {
  const shell = useShell();
  const { auth, panels, storage } = shell;
  const t = useTexts();
  const { name } = useValue(auth.user);

  // Each list falls back on its own: a build that sets only one of them still gets the usual
  // entries for the others.
  const lists = menuLists(storage.app.features.sidenav, addedMenuEntries);
  const isAsked = useValue(shell.callControl.isOtherClientRequestingRecording);
  const { recordingRequest } = useValue(shell.sessionControl.live);
  // Two signals mean a pending recording: the flag from the other client, and a request in the
  // live session. Either one is enough to block the whiteboard entry.
  const situation = situationOf(shell, isAsked || recordingRequest !== undefined);
  // Ignores the id it is given, so it disables the whole group it is handed to, here LOGIN and
  // ADMIN.
  const isConferencePage = () => situation.isConferencePage;
  return (
    <>
      <div className="menu">
        <header className="menu-person">
          <span className="menu-picture">
            <UserIcon />
            <Place name="atPicture" />
          </span>
          {situation.isLoggedIn && <span className="menu-name">{name}</span>}
          <Place name="belowName" />
          <MenuEntries ids={['LOGIN']} isDisabled={isConferencePage} />
        </header>
        <nav aria-label={t('views.shell.label.menu')}>
          <MenuEntries
            ids={lists.moduleList}
            isHidden={(id) => isHiddenEntry(id, situation)}
            isDisabled={(id) => isDisabledEntry(id, situation)}
          />
        </nav>
        <div className="menu-group">
          <MenuEntries ids={lists.settingModuleList} />
        </div>
        <div className="menu-group">
          <MenuEntries ids={['ADMIN']} isDisabled={isConferencePage} />
        </div>
        <footer className="menu-links">
          <MenuEntries ids={lists.bottomModuleList} />
        </footer>
      </div>
      <div className="menu-rail">
        <IconButton icon="navigation:close" label={t('general.button.close')} onClick={panels.close} />
        <SoundSwitch />
        <span className="menu-space" />
        <MenuEntries
          ids={lists.spacerModuleList}
          isDisabled={(id) => id === 'LOGOUT' && situation.isConferencePage}
        />
      </div>
    </>
  );
}
