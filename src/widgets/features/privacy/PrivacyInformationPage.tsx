import { useEffect, useId, useRef, useState } from 'react';

import { PRIVACY_TAGS, type ContentTemplate } from '../../../protocol/contentManagement.ts';
import { pickText } from '../../../shared/texts/templates.ts';
import { useWindowSize } from '../../../ui/hooks/useWindowSize.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../ui/kit.ts';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { StoredHtml } from '../../../ui/stored/StoredHtml.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { createPrivacyInformation, getLangugageSpecificTitle, privacySlice } from './privacyInformation.ts';

import './privacy.css';

/** The legal texts, for anybody: as tabs in a wide window, else as rows that fold open. */
export default function PrivacyInformationPage() {
  const { requestPrivacyInformationIncludes: request } = useService(createPrivacyInformation);
  const t = useTexts();
  const isWide = useWindowSize().width >= 1200;
  const { data, pending, hasFailed } = useWidgetsState(
    (state) => privacySlice.of(state).privacyInformationIncludes,
  );
  const items = isWide ? data.filter(({ tags }) => !tags.includes(PRIVACY_TAGS.narrowOnly)) : data;

  useEffect(() => void request(), [request]);

  return (
    <main className="privacy-information">
      {pending ? (
        <Loader size="medium" />
      ) : hasFailed ? (
        <ListNotice icon="cloud_off" text={t('privacyinformation.load-error')} onRetry={() => request()} />
      ) : items.length === 0 ? (
        <div className="no-privacy-content">
          <ListNotice icon="policy" text={t('privacyinformation.no-privacy-content')} />
        </div>
      ) : isWide ? (
        <TabLayout items={items} />
      ) : (
        items.map((item) => <Row key={item._id} item={item} />)
      )}
    </main>
  );
}

function TabLayout({ items }: { items: ContentTemplate[] }) {
  const { language } = useKit();
  const panelId = useId();
  const [chosen, choose] = useState<string>();
  const item = items.find(({ _id }) => _id === chosen) ?? items[0]!;
  return (
    <>
      <Tabs
        tabs={items.map((one) => [one._id, getLangugageSpecificTitle(one, language)])}
        value={item._id}
        onChange={choose}
        panelId={panelId}
      />
      <div id={panelId} role="tabpanel" aria-label={getLangugageSpecificTitle(item, language)}>
        <ShareButton item={item} iconSize={32} />
        <Content item={item} />
      </div>
    </>
  );
}

function Row({ item }: { item: ContentTemplate }) {
  const { language } = useKit();
  const fold = useRef<HTMLDivElement>(null);
  /** The ms that it takes to open; none while it is closed. */
  const [opening, setOpening] = useState<number>();
  const isAlwaysOpen = item.tags.includes(PRIVACY_TAGS.alwaysOpen);
  const isOpen = isAlwaysOpen || opening !== undefined;
  const title = getLangugageSpecificTitle(item, language);
  const toggle = () =>
    setOpening(isOpen ? undefined : Math.min(200 + (fold.current?.scrollHeight ?? 0) / 4, 600));

  return (
    <section className="privacy-row">
      <header>
        <h2>{title}</h2>
        {!isAlwaysOpen && (
          <IconButton
            icon={isOpen ? 'expand_less' : 'expand_more'}
            label={title}
            aria-expanded={isOpen}
            onClick={toggle}
          />
        )}
        <ShareButton item={item} />
      </header>
      <div
        className={`privacy-fold ${isOpen ? 'is-open' : ''}`}
        style={{ transitionDuration: `${opening ?? 210}ms` }}
      >
        <div ref={fold}>
          <Content item={item} />
        </div>
      </div>
    </section>
  );
}

function ShareButton({ item, iconSize }: { item: ContentTemplate; iconSize?: number }) {
  const { platformService } = useWidgets();
  const { sharePrivacyInformation } = useService(createPrivacyInformation);
  const t = useTexts();
  return (
    platformService.canShare() && (
      <IconButton
        icon="share"
        iconSize={iconSize}
        className="privacy-share"
        label={t('privacyinformation.shareinformation')}
        onClick={() => sharePrivacyInformation(item.title)}
      />
    )
  );
}

function Content({ item }: { item: ContentTemplate }) {
  const { language } = useKit();
  return (
    <StoredHtml
      className="privacy-information-wrapper is-document"
      html={pickText(item.data, language) || 'no content in english'}
    />
  );
}
