import { useRef } from 'react';
import { flushSync } from 'react-dom';

import type { ContactGrouping } from '../../../protocol/contacts.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import type { createContactList } from './contactList.ts';
import type { createSelection } from './selection.ts';

const groupings: { groupBy: ContactGrouping; icon: string }[] = [
  { groupBy: 'alphabetical', icon: 'sort_by_alpha' },
  { groupBy: 'team', icon: 'social:group' },
];

interface ContactHeaderProps {
  list: ReturnType<typeof createContactList>;
  selection: ReturnType<typeof createSelection>;
}

/** Finds and sorts the contacts; while some are being chosen, it also says what happens with them. */
export function ContactHeader({ list, selection }: ContactHeaderProps) {
  const { callControl, feature, platform } = useShell();
  const t = useTexts();
  const { groupBy, isLoading, query } = useValue(list.state);
  const { type } = useValue(selection.state);
  const counterpart = useRef<HTMLButtonElement>(null);
  /** The pressed button goes; the keys and a screen reader go on at the one that leads back. */
  const change = (act: () => void) => () => {
    flushSync(act);
    counterpart.current?.focus();
  };
  if (platform.vuzix && !type) return null;

  const mayStartLobby = callControl.getCallID() === '' && feature.getFeature('LOBBY').isAccessable();
  const withChat = type === 'chat' && feature.getFeature('CHAT').isAccessable();
  return (
    <header className="contact-header">
      <SearchBar value={query} onChange={list.search} placeholder={t('directive.searchbar.placeholder')}>
        {!type && (
          <fieldset className="contact-groupings">
            {groupings.map(({ groupBy: grouping, icon }) => (
              <button
                key={grouping}
                type="button"
                className="bar-button"
                aria-pressed={grouping === groupBy}
                // The button isn't `disabled`, or a person who has just pressed it would lose the focus.
                aria-disabled={isLoading}
                title={t(`directive.contact.list.filter.${grouping}.tooltip`)}
                onClick={() => isLoading || list.changeGrouping(grouping)}
              >
                <Icon name={icon} />
                {t(`directive.contact.list.filter.${grouping}`)}
              </button>
            ))}
          </fieldset>
        )}
      </SearchBar>
      {type ? (
        <>
          <button
            ref={counterpart}
            type="button"
            className="button"
            onClick={change(selection.cancelSelectMode)}
            vuzix-focus="true"
          >
            {t('directive.contact.list.cancel')}
          </button>
          <button
            type="button"
            // It stands where "Group call" was, under a finger that taps twice.
            className="button is-primary settles"
            disabled={selection.groupActionDisabled()}
            onClick={selection.groupAction}
            vuzix-focus="true"
          >
            {t(`directive.contact.list.${withChat ? 'create.chat' : 'start.lobby'}`)}
          </button>
        </>
      ) : (
        mayStartLobby && (
          <button
            ref={counterpart}
            type="button"
            className="button"
            disabled={isLoading}
            title={t('directive.contact.list.new.lobby.tooltip')}
            aria-label={t('directive.contact.list.create.lobby')}
            onClick={change(() => selection.startSelectMode('lobby'))}
          >
            <Icon name="content:add" />
            {t('directive.contact.list.new.lobby')}
          </button>
        )
      )}
    </header>
  );
}
