import { useEffect, useState } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DateField } from '../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useSaveOnce } from '../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { HttpError } from '../../core/server/http.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';
import { change, draftOf, emptyDraft, faultOf, formOf, type Draft } from './draft.ts';
import { Restriction } from './Restriction.tsx';

import './announcementAdmin.css';

/** Writes an announcement, new or known (`locals.id`). */
export default function AnnouncementAdminDialog({ locals, close, cancel }: DialogProps<{ id?: string }>) {
  const { app, auth, logger, storage, toast } = useShell();
  const announcementService = useService(createAnnouncementService);
  const t = useTexts();
  const { id } = locals;
  const [draft, setDraft] = useState<Draft | null>(id ? null : emptyDraft);
  const [isSaving, setSaving] = useState(false);
  const saveOnce = useSaveOnce(id ? undefined : announcementService.getAll, ({ title }) => title);

  useEffect(() => {
    let isOpen = true;
    const load = async () => {
      if (id) return announcementService.get(id);
      // Whoever has lost the right learns it before they write.
      await announcementService.getAll();
      return undefined;
    };
    load().then(
      (announcement) => isOpen && announcement && setDraft(draftOf(announcement)),
      (error) => {
        if (!isOpen) return;
        logger.error(error);
        const isForbidden =
          !auth.hasAdminPrivileges() || (error instanceof HttpError && error.status === 403);
        // A new one can be written while the server is away.
        if (!id && !isForbidden) return;
        const text = isForbidden ? 'general.label.error.forbidden' : 'general.label.error';
        toast.show({ text, type: 'error' });
        cancel(error);
      },
    );
    return () => {
      isOpen = false;
    };
  }, [announcementService, auth, cancel, id, logger, toast]);

  const save = async (written: Draft) => {
    const fault = faultOf(written);
    if (fault) return void toast.show({ text: fault, type: 'error' });
    setSaving(true);
    try {
      await saveOnce(written.title, (_id = id) => announcementService.save({ ...formOf(written), _id }));
      toast.show({ text: 'general.label.saved', type: 'success' });
      close();
    } catch (error) {
      logger.error(error);
      toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
      setSaving(false);
    }
  };

  const set = (changes: Partial<Draft>) => setDraft((before) => before && change(before, changes));
  const { platforms = [], roles = [] } = { ...storage.data.config, ...app.config };
  const label = (name: string) => t(`admin.announcement.label.${name}`);
  return (
    <DialogFrame
      isForm
      title={t('feature.title.announcements')}
      icon="navigation:campaign"
      onClose={cancel}
      actions={
        <>
          <DialogButton variant="outlined" disabled={isSaving} onClick={cancel}>
            {t('general.button.cancel')}
          </DialogButton>
          <DialogButton
            variant="contained"
            disabled={!draft || isSaving}
            aria-busy={isSaving}
            onClick={() => draft && void save(draft)}
          >
            {t('general.button.save')}
          </DialogButton>
        </>
      }
    >
      {!draft && <Loader size="big" />}
      {draft && (
        <div className="announcement-form">
          <h3>{draft.title || label('title.placeholder')}</h3>
          <StyledTextField
            label={label('title')}
            required
            value={draft.title}
            onChange={({ target }) => set({ title: target.value })}
          />
          <StyledTextField
            label={label('text')}
            required
            multiline
            rows={5}
            value={draft.text}
            onChange={({ target }) => set({ text: target.value })}
          />
          <Restriction
            label={label('platforms.all')}
            isOff={draft.allPlatforms}
            onSwitch={(allPlatforms) => set({ allPlatforms })}
            offered={platforms as Draft['platforms']}
            chosen={draft.platforms}
            onChoose={(platforms) => set({ platforms })}
            nameOf={(name) => label(`platform.${name}`)}
          />
          <Restriction
            label={label('roles.all')}
            isOff={draft.allRoles}
            onSwitch={(allRoles) => set({ allRoles })}
            offered={(roles as Draft['roles']).filter((role) => role !== 'api-user')}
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
