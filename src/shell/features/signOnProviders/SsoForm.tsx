import type { FormEvent } from 'react';

import type { SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { Choice } from '../../../ui/inputs/Choice.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../ui/inputs/Toggle.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ViewFrame } from '../admin/ViewFrame.tsx';
import { FORM_ROWS, type TextRow } from './formRows.ts';
import {
  changeText,
  faultOf,
  IDENTIFIER_FORMATS,
  selectChanged,
  shownText,
  switchChanged,
  trimmed,
  validateNewSSO,
  withChanges,
} from './rules.ts';
import { useSsoForm, type SsoFormProps } from './useSsoForm.ts';

const rowsOf = ({ type }: SsoRecord) => FORM_ROWS.filter((row) => !row.type || row.type === type);

/** Edits a provider, or makes a new one. Only what was changed is sent. */
export function SsoForm({ others, ...props }: SsoFormProps & { others: SsoRecord[] }) {
  const { storage } = useShell();
  const t = useTexts();
  const form = useSsoForm(props);
  const { addMode, change, changedSSO, isSaving, shown, sso } = form;
  const { type, metadata } = shown;
  const isWhole = (changes: SsoChanges) => {
    const sent = trimmed(changes);
    const now = withChanges(sso, sent);
    const isWrong = rowsOf(now).some((row) => 'field' in row && faultOf(sent, row, others));
    return !isWrong && (!addMode || validateNewSSO(now));
  };
  const sent = trimmed(changedSSO);
  const canSave = isWhole(changedSSO);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSave) void form.save(isWhole);
  };

  const textField = ({ field, group, label, placeholder, isSecret, isLong, ...checks }: TextRow) => {
    const fault = faultOf(sent, { field, group, ...checks }, others);
    // A stored secret is never shown, and stays unless another is typed.
    const value = isSecret
      ? (changedSSO.metadata?.oidcSecretId ?? '')
      : shownText(sso, changedSSO, group, field);
    const textOf = (typed: string) => (isSecret && !addMode && typed === '' ? undefined : typed);
    return (
      <StyledTextField
        key={label}
        label={label}
        type={isSecret ? 'password' : 'text'}
        autoComplete={isSecret ? 'new-password' : 'off'}
        multiline={isLong}
        rows={isLong ? 10 : undefined}
        placeholder={t(`admin.sso.text.placeholder.${placeholder}`)}
        value={value}
        onChange={({ target }) => change((before) => changeText(before, group, field, textOf(target.value)))}
        error={fault !== undefined}
        helperText={fault && t(fault)}
      />
    );
  };

  const server = `${storage.data.credentials.hostname}/auth/${type}/${metadata.name}`;
  return (
    <ViewFrame>
      <form className="sso-form" noValidate onSubmit={submit}>
        <h3>
          {addMode ? 'Create SSO: ' : 'Edit: '}
          {metadata.name}
        </h3>
        {!addMode && <p>Id: {sso._id}</p>}
        {addMode ? (
          <Choice
            label="Type:"
            options={[
              { value: 'saml', text: 'SAML' },
              { value: 'oidc', text: 'OIDC' },
            ]}
            value={type}
            onChange={(chosen) => change((before) => ({ ...before, type: chosen }))}
          />
        ) : (
          <p>Type: {type}</p>
        )}
        {rowsOf(shown).map((row) => {
          if ('field' in row) return textField(row);
          if ('toggles' in row) {
            return (
              <Toggle
                key={row.label}
                label={row.label}
                value={shown[row.toggles] === true}
                onChange={(value) => change((before) => switchChanged(before, value, sso, row.toggles))}
              />
            );
          }
          return row.shows === 'fetchButton' ? (
            <button
              key={row.shows}
              type="button"
              className="bar-button"
              aria-label={t('admin.sso.ariaLabel.readMetadataFromURL')}
              disabled={!form.canFetch}
              onClick={() => void form.readMetadata()}
            >
              {t('admin.sso.button.fetchMetadata')}
            </button>
          ) : (
            <Choice
              key={row.shows}
              label={row.label}
              options={IDENTIFIER_FORMATS.map((value) => ({ value, text: value }))}
              value={shown.options.identifierFormat ?? ''}
              onChange={(value) =>
                change((before) => selectChanged(before, value, sso, 'options', 'identifierFormat'))
              }
            />
          );
        })}
        {metadata.name && (
          <dl>
            <dt>API-Info:</dt>
            <dd>Callback-URL: {server}/cb</dd>
            <dd>Logout-URL: {server}/logout</dd>
            {type === 'saml' && <dd>XML-URL: {server}.xml</dd>}
          </dl>
        )}
        <footer>
          <button type="button" className="button" disabled={form.isLocked} onClick={props.onCancel}>
            {t('general.button.cancel')}
          </button>
          <button type="submit" className="button is-primary" disabled={!canSave} aria-busy={isSaving}>
            {t(addMode ? 'admin.sso.button.create' : 'general.button.save')}
          </button>
        </footer>
      </form>
    </ViewFrame>
  );
}
