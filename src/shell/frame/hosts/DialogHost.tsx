import {
  Fragment,
  Suspense,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type MouseEvent,
  type ReactNode,
} from 'react';

import { DialogWindow, type CloseReason } from '../../../ui/dialogs/DialogWindow.tsx';
import { LastLine } from '../../../ui/dialogs/lastLine.ts';
import { isWayOut } from '../../../ui/dialogs/leaveDialog.ts';
import { SetUnsaved } from '../../../ui/dialogs/unsaved.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { lazyPart, usePartsAhead } from '../../../ui/lazyPart.tsx';
import { LateContent, Loading } from '../../../ui/notices/LateContent.tsx';
import { Place } from '../../components/Place.tsx';
import { askBeforeReload } from '../../core/askBeforeReload.ts';
import { InDialog, type OpenDialog } from '../../core/overlays/dialogs.ts';
import { mayLoseWork } from '../../core/overlays/question.ts';
import { layoutOf } from '../../core/overlays/sight.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { ShellContext, useShell } from '../../core/useShell.ts';
import { useSightOfDialogs } from './useSightOfDialogs.ts';

// What draws with MUI arrives with the first dialog that needs it, not with the first page.
export const Themed = lazyPart(async () => ({
  default: (await import('../../components/Themed.tsx')).Themed,
}));

const lastLine = <Place name="lastLine" />;

export function DialogHost() {
  const { dialogs, lateCode, platform, router } = useShell();
  useValue(dialogs.asking);
  useWindowSize();
  const open = useValue(dialogs.open);
  const { places } = dialogs.sight();
  useSightOfDialogs(open.at(-1)?.id);
  useEffect(() => {
    const life = new AbortController();
    askBeforeReload(platform, dialogs.isWriting, life.signal);
    return () => life.abort();
  }, [dialogs, platform]);
  // In a call the dialogs are as dark as the call, with the lists that drop down in them.
  const isInCall = useValue(router.current)?.name === 'conference';
  useLayoutEffect(() => void document.body.classList.toggle('dark-mode', isInCall), [isInCall]);
  const waiting = useValue(dialogs.waiting);
  const windows = [...waiting, ...open].map((dialog) => {
    const index = open.indexOf(dialog);
    const place = places[index];
    const fail = (error: unknown) => {
      dialog.cancel(error);
      lateCode.fail(error, 'general.label.error');
    };
    const isAside = !place || place.isAside;
    // The browser puts the window that opened last on top. A dialog whose code comes late must not cover an incoming
    // call.
    const isBelow = open.some(
      ({ options }, other) => other > index && options.kind === 'mustAnswer' && !places[other]!.isAside,
    );
    const frame = (notice: ReactNode) =>
      !isBelow && (
        <DialogWindow isAside={isAside} onClose={dialog.cancel}>
          {notice}
        </DialogWindow>
      );
    // The reason tells the caller that nobody has answered "no".
    const close = () => dialog.cancel('escapeKeyDown' satisfies CloseReason);
    const loading = !isAside && !isBelow && <Loading isFullScreen close={close} />;
    return (
      <LateContent key={dialog.id} frame={frame} close={close} onError={fail}>
        <Suspense fallback={loading}>
          <InDialog value={{ ...dialog, place }}>
            <Dialog
              dialog={dialog}
              isAside={isAside}
              // A tool with a wish divides the screen by itself.
              isBeside={!isAside && !dialog.wish && layoutOf(place) === 'both'}
              isBelow={isBelow}
              loading={loading}
            />
          </InDialog>
        </Suspense>
      </LateContent>
    );
  });
  return <LastLine value={lastLine}>{windows}</LastLine>;
}

interface DialogPlace {
  dialog: OpenDialog;
  isAside: boolean;
  isBeside: boolean;
  isBelow: boolean;
  loading: ReactNode;
}

function Dialog({ dialog, isAside, isBeside, isBelow, loading }: DialogPlace) {
  const shell = useShell();
  const { dialogs } = shell;
  const t = useTexts();
  const { id, content, options, cancel } = dialog;
  /** Requests and toasts of the dialog end with the present sign-in, so that the next person has nothing to do with them. */
  const [own] = useState(() => {
    const { http, toast } = shell.ofSignIn();
    return options.outlastsSignOut ? shell : { ...shell, http, toast };
  });
  const Theme = options.plain ? Fragment : Themed;
  /** Ends with the dialog. The question whether to lose what was written goes with it. */
  const life = useRef<AbortController>(null);
  useEffect(() => {
    const controller = (life.current = new AbortController());
    return () => controller.abort();
  }, []);
  const isLoaded = usePartsAhead(Theme, content.type);
  const [isDrawn, setDrawn] = useState(false);
  if (!isDrawn && isLoaded && !isBelow) setDrawn(true);
  const setBegun = useCallback((isBegun: boolean) => dialogs.setBegun(id, isBegun), [dialogs, id]);
  if (!isDrawn) return loading;

  const mayGo = async () => !dialogs.hasBegun(id) || (await mayLoseWork(dialogs, t, life.current?.signal));

  const leave = async (reason: CloseReason) => {
    const mayClose =
      reason === 'escapeKeyDown' ? options.escapeToClose !== false : options.clickOutsideToClose;
    if (!mayClose || !(await mayGo())) return;
    // From a tool that shares the screen, one can come back to it.
    if (dialog.wish) dialogs.wish(id, 'conference');
    else cancel(reason);
  };

  /** Asks before a button closes the dialog in which somebody has written. A phone's Back presses that button, too. */
  const askBeforeLeaving = async (event: MouseEvent) => {
    const { target } = event;
    if (!dialogs.hasBegun(id) || !(target instanceof Element) || !isWayOut(target)) return;
    event.stopPropagation();
    if (await mayGo()) cancel();
  };

  return (
    // React passes the events of the window's content here, although its elements stand elsewhere in the page.
    <div className="dialog-place" onClickCapture={askBeforeLeaving}>
      <DialogWindow
        fullScreen={options.fullscreen}
        isAside={isAside}
        isBeside={isBeside}
        onClose={(reason) => void leave(reason)}
      >
        <ShellContext value={own}>
          <SetUnsaved value={setBegun}>
            <Theme>{content}</Theme>
          </SetUnsaved>
        </ShellContext>
      </DialogWindow>
    </div>
  );
}
