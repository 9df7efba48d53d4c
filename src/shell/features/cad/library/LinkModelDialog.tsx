import { useEffect, useState } from 'react';

import type { CadModelFile, CadScene } from '../../../../protocol/cadModels.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { findIn, useDraft } from '../../../components/records/useDraft.ts';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import {
  byName,
  isWhollyLinked,
  linkedSections,
  nameIn,
  searchProducts,
  toggleProduct,
  toggleSection,
  type Linkable,
} from './productLinks.ts';
import { useWithdrawal } from './useWithdrawal.ts';

import './linkModel.css';

/** The products that have sections. */
function useProducts() {
  const { http, logger, toast } = useShell();
  const [products, setProducts] = useState<Linkable[] | 'loading' | 'failed'>('loading');
  const isLoading = products === 'loading';

  useEffect(() => {
    if (!isLoading) return;
    const life = new AbortController();
    http
      .call('GET /api/product/', { signal: life.signal })
      .then((list) => setProducts(list.filter((product) => product?.sections?.length > 0)))
      .catch((error: unknown) => {
        if (life.signal.aborted) return;
        logger.error(error);
        toast.show({ text: 'general.label.error', type: 'error' });
        setProducts('failed');
      });
    return () => life.abort();
  }, [http, isLoading, logger, toast]);

  return { products, retry: () => setProducts('loading') };
}

const linksOf = ({ metadata }: CadModelFile | CadScene) => ({
  references: ('productReferences' in metadata && metadata.productReferences) || [],
});

/** Lets a model's owner choose the product sections that offer it. */
export default function LinkModelDialog({
  locals: { model },
  close,
  cancel,
}: DialogProps<{ model: CadModelFile }>) {
  const { http, logger, texts, toast } = useShell();
  const t = useTexts();
  const language = useValue(texts.language);
  const { products, retry } = useProducts();
  const { draft, setDraft, hasChanged, storeAll, hold, isSaving } = useDraft(linksOf(model), {
    find: findIn((signal) => http.call('GET /api/cadModels/models', { signal }), model, linksOf),
  });
  const { references } = draft;
  const [search, setSearch] = useState('');
  const found = Array.isArray(products) ? byName(searchProducts(products, search), language) : undefined;
  useWithdrawal('PRODUCTS_CARE', cancel);
  // What somebody has ticked stays until they save it or give it up.
  useCallEnd(() => hasChanged() || cancel());

  async function save() {
    try {
      const isStored = await storeAll((written) =>
        http.call('POST /api/product/references', { body: { id: model._id, type: 'model', ...written } }),
      );
      if (!isStored) return;
      toast.show({ text: 'general.label.saved', type: 'success' });
      close();
    } catch (error) {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    }
  }

  const row = (name: string, checked: boolean, toggle: () => typeof references) => (
    <label>
      {name}
      <Checkbox label={name} checked={checked} onChange={() => setDraft({ references: toggle() })} />
    </label>
  );

  const actions = (
    <SaveActions
      isSaving={isSaving}
      canSave={found !== undefined}
      onSave={() => hold(save)}
      onCancel={cancel}
    />
  );
  return (
    <DialogFrame title={t('dialog.linkModel.title')} className="cad-link" actions={actions}>
      <SearchBar value={search} onChange={setSearch} />
      {products === 'loading' && <ListNotice text={t('general.label.loading')} />}
      {products === 'failed' && (
        <ListNotice icon="cloud_off" text={t('dialog.linkModel.error.notLoaded')} onRetry={retry} />
      )}
      {found?.length === 0 && <ListNotice icon="link_off" text={t('dialog.linkModel.text.noProducts')} />}
      <ul>
        {found?.map((product) => (
          <li key={product._id}>
            {row(nameIn(language, product), isWhollyLinked(references, product), () =>
              toggleProduct(references, product),
            )}
            <ul aria-label={nameIn(language, product)}>
              {byName(product.sections, language).map((section) => (
                <li key={section.id}>
                  {row(
                    nameIn(language, section),
                    linkedSections(references, product).includes(section.id),
                    () => toggleSection(references, product, section.id),
                  )}
                </li>
              ))}
            </ul>
          </li>
        ))}
      </ul>
    </DialogFrame>
  );
}
