import type { AnnouncementRecord, AnnouncementForm } from '../../../protocol/announcements.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import type { Http } from '../../core/server/http.ts';
import type { Shell } from '../../core/shell.ts';
import { isVisible } from './rules.ts';

export interface AnnouncementService {
  /** What the bar above the pages tells. */
  shown: Readable<readonly AnnouncementRecord[]>;
  getActive(signal?: AbortSignal): Promise<AnnouncementRecord[]>;
  /** Takes the bar away until there is news. */
  destroy(): void;
  openDialog(announcements: readonly AnnouncementRecord[], target?: AnnouncementRecord): Promise<void>;
  /** This function and all that follow are for administrators only. */
  getAll(signal?: AbortSignal): Promise<AnnouncementRecord[]>;
  get(id: string, signal?: AbortSignal): Promise<AnnouncementRecord>;
  save(form: AnnouncementForm): Promise<AnnouncementRecord>;
  remove(ids: string[]): Promise<void>;
}

const AnnouncementDialog = lazyPart(() => import('./AnnouncementDialog.tsx'));

type Needs = Pick<
  Shell,
  'app' | 'auth' | 'broadcasts' | 'dialogs' | 'http' | 'line' | 'logger' | 'platform' | 'router' | 'socket'
>;

/** What administrators announce: shown to those whom it concerns, and kept by administrators. */
export function createAnnouncementService(needs: Needs): AnnouncementService {
  const { app, auth, broadcasts, dialogs, http, line, logger, platform, router, socket } = needs;
  const shown = state<readonly AnnouncementRecord[]>([]);
  /** What comes while the bar is away; null while it stands there. */
  let waiting: readonly AnnouncementRecord[] | null = null;
  let refresh = new AbortController();

  const visible = (answer: AnnouncementRecord | readonly AnnouncementRecord[] | null) => {
    const viewer = {
      platform: platform.getPlatform(),
      role: auth.getRole(),
      hasAdminPrivileges: auth.hasAdminPrivileges(),
      isInCall: router.current.get()?.name === 'conference',
    };
    // Where there is none, some servers answer with nothing, or with an empty record.
    return [answer ?? []].flat().filter((one) => Boolean(fieldsOf(one)._id) && isVisible(one, viewer));
  };

  function show(announcements: readonly AnnouncementRecord[]) {
    if (waiting) waiting = announcements;
    else shown.set(announcements);
  }

  const getActive = async (signal?: AbortSignal) =>
    visible(await http.call('GET /api/announcements/active', { signal }));

  /** The latest question wins; when it fails, what shows stays. */
  async function initialize() {
    refresh.abort();
    const { signal } = (refresh = new AbortController());
    try {
      const active = await http.insist(() => getActive(signal), { signal, isDispensable: true });
      if (!signal.aborted) show(active);
      logger.dev('Announcement-Service: Initialized.');
    } catch (error) {
      if (!signal.aborted) {
        logger.error('Announcement-Service: Could not fetch active announcements.', error);
      }
    }
  }

  function asAdministrator(): Http {
    if (!auth.hasAdminPrivileges()) throw new Error('Forbidden.');
    return http;
  }

  const refreshNow = () => void initialize();
  app.onEvent('ready', refreshNow);
  line.onBack(refreshNow);
  broadcasts.on('AUTH:RESET', () => {
    show([]);
    refreshNow();
  });
  socket.on('announcement:update', refreshNow);
  let isInCall = false;
  router.after(({ name }) => {
    const wasInCall = isInCall;
    isInCall = name === 'conference';
    // If the bar went only with the server's answer, it would move the call's buttons under the finger.
    if (isInCall) shown.set(visible(shown.get()));
    if (isInCall || wasInCall) refreshNow();
  });

  return {
    shown,
    getActive,
    destroy: () => show([]),
    async openDialog(localAnnouncements, localTarget) {
      // The bar would take the glasses' keys from the dialog.
      if (platform.vuzix) {
        waiting ??= shown.get();
        shown.set([]);
      }
      // Whatever the members of a call share stays open below it.
      const options = { clickOutsideToClose: true, fullscreen: isSmallScreen(), multiple: true };
      await dialogs.show(AnnouncementDialog, { localAnnouncements, localTarget }, options).catch(() => {});
      const latest = waiting;
      waiting = null;
      if (latest) shown.set(latest);
    },
    getAll: async (signal) => visible(await asAdministrator().call('GET /api/announcements/', { signal })),
    async get(id, signal) {
      const announcement = await asAdministrator().call('GET /api/announcements/:id', { id, signal });
      // Whatever else has come would empty the announcement when it's saved.
      if (announcement?._id !== id) throw new Error('The answer is not the announcement.');
      return announcement;
    },
    save: async (form) => asAdministrator().call('POST /api/announcements', { body: form }),
    async remove(ids) {
      await asAdministrator().call('PATCH /api/announcements/', { body: { ids } });
    },
  };
}
