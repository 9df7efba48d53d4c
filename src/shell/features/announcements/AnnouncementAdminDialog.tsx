import { useEffect, useRef, useState } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { statusOf } from '../../../shared/requests/RequestError.ts';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DateField } from '../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { failureText, isForbidden } from '../../components/records/faults.ts';
import { SaveActions } from '../../components/records/SaveActions.tsx';
import { showFirstFault } from '../../components/records/showFirstFault.ts';
import { findOne, useDraft } from '../../components/records/useDraft.ts';
import { useSaveOnce } from '../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';
import { change, draftOf, emptyDraft, faultOf, formOf, joinDrafts, type AnnouncementDraft } from './draft.ts';
import { Restriction } from './Restriction.tsx';

import './announcementAdmin.css';

type Locals = DialogProps<{ id?: string }>;

/** Writes an announcement, new or known (`locals.id`). */
export default function AnnouncementAdminDialog(props: Locals) {
  const { auth, logger, toast } = useShell();
  const announcementService = useService(createAnnouncementService);
  const { locals, cancel } = props;
  const { id } = locals;
  const [known, setKnown] = useState<AnnouncementRecord>();

  useEffect(() => {
    let isOpen = true;
    const load = async () => {
      if (id) return announcementService.get(id);
      // This request fails for somebody who has lost the right, so that they know it before they write.
      await announcementService.getAll();
      return undefined;
    };
    load().then(
      (announcement) => isOpen && setKnown(announcement),
      (error) => {
        if (!isOpen) return;
        logger.error(error);
        const isRefused = !auth.hasAdminPrivileges() || isForbidden(error);
        // A new one can be written while the server is away.
        if (!id && !isRefused) return;
        const usual = statusOf(error) === 404 ? 'general.label.deletedMeanwhile' : 'general.label.error';
        const text = isRefused ? 'general.label.error.forbidden' : usual;
        toast.show({ text, type: 'error' });
        cancel(error);
      },
    );
    return () => {
      isOpen = false;
    };
  }, [announcementService, auth, cancel, id, logger, toast]);

  return <Editor key={known?._id} {...props} known={known} isLoading={id !== undefined && !known} />;
}

interface EditorProps extends Locals {
  known: AnnouncementRecord | undefined;
  isLoading: boolean;
}

function Editor({ known, isLoading, close, cancel }: EditorProps) {
  const { app, logger, storage, toast } = useShell();
  const announcementService = useService(createAnnouncementService);
  const t = useTexts();
  const isNew = !known && !isLoading;
  const { draft, setDraft, others, storeAll, hold, isSaving } = useDraft(
    known ? draftOf(known) : emptyDraft,
    {
      find: findOne(announcementService.get, known?._id, draftOf),
      join: joinDrafts,
      keptAs: isNew ? 'new-announcement' : undefined,
    },
  );
  const saveOnce = useSaveOnce(isNew ? announcementService.getAll : undefined, ({ title }) => title);

  const form = useRef<HTMLDivElement>(null);
  const [isChecked, setChecked] = useState(false);
  const shownFault = isChecked ? faultOf(draft) : undefined;
  /** What a field says of the fault, if it is about that, or of what others have saved there. */
  const markOf = (name: 'title' | 'text' | 'start' | 'end', fault: string, isWrong = true) => {
    const words = isWrong && shownFault?.endsWith(fault) ? t(shownFault) : others[name];
    return { error: words !== undefined, helperText: words };
  };

  const isWhole = (written: AnnouncementDraft) => {
    const fault = faultOf(written);
    if (!fault) return true;
    showFirstFault(form, () => setChecked(true));
    toast.show({ text: fault, type: 'error' });
    return false;
  };

  const save = async () => {
    if (!isWhole(draft)) return;
    try {
      const send = (written: AnnouncementDraft) =>
        saveOnce(written.title, (_id = known?._id) => announcementService.save({ ...formOf(written), _id }));
      // A colleague may have taken away what it needs.
      if (!(await storeAll(send, isWhole))) return;
      toast.show({ text: 'general.label.saved', type: 'success' });
      close();
    } catch (error) {
      logger.error(error);
      toast.show({ text: failureText(error, 'general.label.errorWhileSaving'), type: 'error' });
    }
  };

  const set = (changes: Partial<AnnouncementDraft>) => setDraft((before) => change(before, changes));
  const { platforms = [], roles = [] } = { ...storage.data.config, ...app.config };
  const label = (name: string) => t(`admin.announcement.label.${name}`);
  return (
    <DialogFrame
      title={t('feature.title.announcements')}
      icon="navigation:campaign"
      onClose={cancel}
      actions={
        <SaveActions isSaving={isSaving} canSave={!isLoading} onSave={() => hold(save)} onCancel={cancel} />
      }
    >
      {isLoading && <Loader size="big" />}
      {!isLoading && (
        <div ref={form} className="announcement-form">
          <h3>{draft.title || label('title.placeholder')}</h3>
          <StyledTextField
            label={label('title')}
            required
            {...markOf('title', 'textAndTitleRequired', !draft.title.trim())}
            value={draft.title}
            onChange={({ target }) => set({ title: target.value })}
          />
          <StyledTextField
            label={label('text')}
            required
            multiline
            rows={5}
            {...markOf('text', 'textAndTitleRequired', !draft.text.trim())}
            value={draft.text}
            onChange={({ target }) => set({ text: target.value })}
          />
          <Restriction
            label={label('platforms.all')}
            isOff={draft.allPlatforms}
            onSwitch={(allPlatforms) => set({ allPlatforms })}
            offered={platforms as AnnouncementDraft['platforms']}
            chosen={draft.platforms}
            onChoose={(platforms) => set({ platforms })}
            nameOf={(name) => label(`platform.${name}`)}
          />
          <Restriction
            label={label('roles.all')}
            isOff={draft.allRoles}
            onSwitch={(allRoles) => set({ allRoles })}
            offered={(roles as AnnouncementDraft['roles']).filter((role) => role !== 'api-user')}
            always="admin"
            chosen={draft.roles}
            onChoose={(roles) => set({ roles })}
            nameOf={(name) => label(`role.${name}`)}
          />
          <Toggle
            label={label('activate')}
            value={draft.activate}
            onChange={(activate) => set({ activate })}
          />
          {!draft.activate && (
            <DateField
              label={label('start.select')}
              withTime
              {...markOf('start', 'startRequired')}
              value={draft.start}
              onChange={(start) => set({ start })}
            />
          )}
          <Toggle
            label={label('deactivate')}
            value={draft.deactivate}
            onChange={(deactivate) => set({ deactivate })}
          />
          {draft.deactivate && (
            <>
              <DateField
                label={label('end.select')}
                withTime
                {...markOf('end', 'endRequired')}
                value={draft.end}
                onChange={(end) => set({ end })}
              />
              <span title={label('delete.tooltip')}>
                <Toggle
                  label={label('delete')}
                  value={draft.delete}
                  onChange={(isDeleted) => set({ delete: isDeleted })}
                />
              </span>
            </>
          )}
          <Toggle label={label('inCall')} value={draft.inCall} onChange={(inCall) => set({ inCall })} />
          <p>{label('alwaysVisibleToAdmins')}</p>
        </div>
      )}
    </DialogFrame>
  );
}
