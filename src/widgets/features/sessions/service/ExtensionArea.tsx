import { Icon } from '../../../../ui/icons/Icon.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { LatePart } from '../../../../ui/notices/LateContent.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { channelsOf, offeredFields } from './provideRules.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import type { Extension, Section } from './useExtension.ts';

const SECTIONS = {
  callinformation: lazyPart(() => import('./CallInformationFields.tsx')),
  invitations: lazyPart(() => import('./InvitationInput.tsx')),
};

/** Notes and further people for the session, as far as the installation offers them. */
export function ExtensionArea({ extension }: { extension: Extension }) {
  const t = useTexts();
  const invited = useWidgetsState((state) => remoteServiceSlice.of(state).invitations.length);
  const { config, section } = extension;
  const offered: Section[] = [];
  if (offeredFields(config).length > 0) offered.push('callinformation');
  if (channelsOf(config).length > 0) offered.push('invitations');
  if (offered.length === 0) return null;
  const Open = section && SECTIONS[section];

  return (
    <div className="provide-extension">
      <div className="provide-extension-buttons">
        {offered.map((name) => (
          <button
            key={name}
            type="button"
            className="bar-button"
            aria-expanded={name === section}
            onClick={() => extension.toggleSection(name)}
          >
            {t(`provide.provideService.${name}`)}
            {name === 'invitations' && invited > 0 && ` (${invited})`}
            <Icon name={name === section ? 'expand_less' : 'expand_more'} />
          </button>
        ))}
      </div>
      <LatePart key={section} standIn={<Loader size="small" />}>
        {Open && <Open extension={extension} />}
      </LatePart>
    </div>
  );
}
