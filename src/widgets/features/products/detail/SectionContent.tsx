import type { ReactNode } from 'react';

import type { CadModelFile, CadQuality } from '../../../../protocol/cadModels.ts';
import type { Section } from '../../../../protocol/products.ts';
import { GenericCard } from '../../../../ui/cards/GenericCard.tsx';
import { fileAddress } from '../../../../ui/files/mediaFile.ts';
import { MediaFileList } from '../../../../ui/files/MediaFileList.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ReadableText } from '../../../../ui/stored/ReadableText.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { assetPaths } from '../../../app/addresses/assetPaths.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { isValidLinkButton } from '../linkRule.ts';
import { RelatedLink } from '../parts/RelatedLink.tsx';
import { CadModelCard } from './CadModelCard.tsx';
import { viewableModels } from './sectionRules.ts';

/** What the sections of a product may offer, and what their buttons do. */
export interface Offers {
  models: CadModelFile[];
  inConference: boolean;
  instructionFeatureEnabled: boolean;
  cadFeatureEnabled: boolean;
  shareFileInConference(fileID: string, fileType: string): void;
  startInstruction(id: string): void;
  startModel(id: string, qualitySetting: CadQuality): void;
}

const BLANK = assetPaths.images.custom.thumbnail;

function Block({ title, count, children }: { title: string; count: number; children: ReactNode }) {
  if (count === 0) return null;
  return (
    <div className="products-block">
      <h4>{`${title} (${count})`}</h4>
      {children}
    </div>
  );
}

export function SectionContent({ section, ...offers }: Offers & { section: Section }) {
  const t = useTexts();
  const { server } = useKit();
  const { getTranslation, dateToString } = useWidgets().translationService;
  const { instructions, files } = section;
  const description = getTranslation(section.description);
  const links = section.linkButtons.filter(({ label, url }) => label && url);

  return (
    <div className="products-section-content">
      {description && (
        <ReadableText>
          <StoredHtml html={description} />
        </ReadableText>
      )}
      {offers.instructionFeatureEnabled && (
        <Block title={t('products.productDetail.instructions')} count={instructions.length}>
          {instructions.map(({ _id, title, description, date, avatar: [picture] }) => (
            <GenericCard
              key={_id}
              width="default"
              height="default"
              title={getTranslation(title)}
              subheader={dateToString(date)}
              image={picture ? fileAddress(server, picture.id) : BLANK}
              content={getTranslation(description)}
              footerActions={
                <button
                  type="button"
                  className="button"
                  title={getTranslation(title)}
                  onClick={() => offers.startInstruction(_id)}
                  vuzix-focus="true"
                >
                  {t('products.productDetail.startInstruction')}
                </button>
              }
            />
          ))}
        </Block>
      )}
      {offers.cadFeatureEnabled && (
        <Block title={t('products.productDetail.models')} count={section.models.length}>
          {viewableModels(section, offers.models).map(
            ({ _id, filename, uploadDate, metadata: { thumbnail } }) => (
              <CadModelCard
                key={_id}
                name={filename}
                date={dateToString(uploadDate)}
                image={thumbnail ? `${server}/api/cadModels/get/${encodeURIComponent(thumbnail)}` : BLANK}
                onStart={(quality) => offers.startModel(_id, quality)}
              />
            ),
          )}
        </Block>
      )}
      {files.length > 0 && (
        <MediaFileList
          files={files}
          shareFileInConference={offers.inConference ? offers.shareFileInConference : undefined}
        />
      )}
      <Block title={t('products.productEditor.sections.linkButtons')} count={links.length}>
        {links.filter(isValidLinkButton).map((link, position) => (
          <RelatedLink key={position} {...link} />
        ))}
      </Block>
    </div>
  );
}
