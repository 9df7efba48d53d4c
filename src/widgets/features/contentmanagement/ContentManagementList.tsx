import { useLayoutEffect } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../app/useWidgets.ts';
import { contentSlice, createContentManagementActions } from './contentManagement.ts';
import { ErrorBox } from './ErrorBox.tsx';

import './contentManagement.css';

/** The templates that an administrator can edit. */
export default function ContentManagementList() {
  const { router } = useWidgets();
  const { getContents, selectContent } = useService(createContentManagementActions);
  const t = useTexts();
  const { contents, isLoading, contentLoadingError } = useWidgetsState(contentSlice.of);

  useLayoutEffect(() => void getContents(), [getContents]);

  function open(id: string) {
    selectContent(id);
    router.go('/contentmanagement/detail');
  }

  return (
    <main className="contentmanagement-overview">
      {contentLoadingError ? (
        <ErrorBox
          error={contentLoadingError}
          text={t('contentmanagement.overview.error.text')}
          onRetry={getContents}
        />
      ) : isLoading ? (
        <Loader size="medium" />
      ) : (
        <ul className="content-list">
          {contents.map(({ _id, title }) => (
            <li key={_id}>
              <button type="button" onClick={() => open(_id)} vuzix-focus="true">
                <Icon name="description" />
                {title}
              </button>
            </li>
          ))}
        </ul>
      )}
    </main>
  );
}
