import { use, useEffect, useRef } from 'react';

import type { Category, Product } from '../../../../protocol/products.ts';
import { wayOut } from '../../../../ui/dialogs/leaveDialog.ts';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ReadableText } from '../../../../ui/stored/ReadableText.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { VoiceCommandChips } from '../../../../ui/voice/VoiceCommandChips.tsx';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { useNewestFiles } from '../../editing/useNewestFiles.ts';
import { Breadcrumbs } from '../parts/Breadcrumbs.tsx';
import { SvgAvatar } from '../parts/SvgAvatar.tsx';
import { filesOf } from '../productHelpers.ts';
import { createProductServer } from '../productServer.ts';
import { SectionContent, type Offers } from './SectionContent.tsx';
import { isEmptySection } from './sectionRules.ts';

import './productDetail.css';

interface ProductDetailProps extends Offers {
  product: Product;
  filters: Category[];
  /** The ids of those that are open. */
  sectionsOpen: string[];
  onSections(open: string[]): void;
  /** The product was changed while it was open. */
  onNewest(product: Product): void;
  onClose(): void;
}

/** One product with its sections, as the content of a dialog's window. */
export function ProductDetail({
  product,
  filters,
  sectionsOpen,
  onSections,
  onNewest,
  onClose,
  ...offers
}: ProductDetailProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const { getTranslation } = useWidgets().translationService;
  const server = useService(createProductServer);
  const findNewest = useNewestFiles({
    files: filesOf(product),
    ask: () => server.getProduct(product._id),
    filesOf,
    show: onNewest,
  });
  useEffect(updateKeyFocus, [updateKeyFocus, sectionsOpen]);
  const scroller = useRef<HTMLDivElement>(null);
  const scroll = (step: number) => () => void (scroller.current!.scrollTop += step);

  return (
    <>
      <header className="products-detail-bar">
        <h2 id={use(TitleId)}>{getTranslation(product.name)}</h2>
        <IconButton icon="close" label={t('general.button.close')} onClick={() => onClose()} {...wayOut} />
      </header>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys must scroll a text without any button too */}
      <div ref={scroller} className="products-detail-scroller" tabIndex={0} onErrorCapture={findNewest}>
        <div className="products-detail-content">
          {filters.length > 0 && <Breadcrumbs root={t('products.catalog.featureTitle')} path={filters} />}
          {product.avatar ? (
            <SvgAvatar id={product.avatar.id} className="product-icon custom-svg-icon" />
          ) : (
            <Icon name="token" size={94} />
          )}
          <p className="products-detail-description">{getTranslation(product.description)}</p>
          <hr />
          <ReadableText>
            <StoredHtml html={getTranslation(product.detailedDescription)} />
          </ReadableText>
          {product.sections.map((section, position) => {
            const isEmpty = isEmptySection(section, getTranslation(section.description));
            const isOpen = sectionsOpen.includes(section.id);
            const others = sectionsOpen.filter((other) => other !== section.id);
            return (
              <section key={section.id} className="products-section">
                <h3>
                  <button
                    type="button"
                    aria-expanded={isOpen}
                    disabled={isEmpty}
                    onClick={() => onSections(isOpen ? others : [...others, section.id])}
                    vuzix-focus="true"
                  >
                    {`${position + 1}. ${getTranslation(section.name)}`}
                    <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
                  </button>
                </h3>
                {isOpen && <SectionContent section={section} {...offers} />}
              </section>
            );
          })}
        </div>
      </div>
      <VoiceCommandChips
        tooltips={[
          [t('instructions.run.step.button.scrollDown'), scroll(200)],
          [t('instructions.run.step.button.scrollUp'), scroll(-200)],
        ]}
      />
    </>
  );
}
