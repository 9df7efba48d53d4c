import { useDeferredValue, useMemo } from 'react';

import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { isFeatureEnabled } from '../../../app/user/userSlice.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { GrowingList } from '../../listing/GrowingList.tsx';
import { ListHead } from '../../listing/ListHead.tsx';
import { NEWEST_FIRST, visibleEntries, type ListView } from '../../listing/listView.ts';
import { GlassesInstructionCard, InstructionCard, type OnCardAction } from './InstructionCard.tsx';
import { createList } from './list.ts';
import { FILTERS, listedFor, type Filter } from './listRules.ts';
import { viewSlice } from './viewSlice.ts';

const NARROW_BELOW = 768;

/** The head and the cards. `busyIds` are those that wait for the server. */
export function InstructionListContent({ busyIds, onAction }: { busyIds: string[]; onAction: OnCardAction }) {
  const t = useTexts();
  const { isVuzix: isOnGlasses, isMobile } = useKit();
  const { translationService } = useWidgets();
  const list = useService(createList);
  const { instructions, requestingInstructions = true, instructionsFailed } = useWidgetsState(viewSlice.of);
  const user = useWidgetsState(({ user }) => user.me.user);
  const caresForProducts = useWidgetsState(({ features }) => isFeatureEnabled(features, 'PRODUCTS_CARE'));
  const isNarrow = useWindowSize().width < NARROW_BELOW;
  const viewer = useMemo(
    () => ({ isExpert: user?.role === 'expert', caresForProducts, isMobile, isNarrow }),
    [user, caresForProducts, isMobile, isNarrow],
  );

  const bookmark = useBookmark<ListView<Filter>>('INSTRUCTIONS', NEWEST_FIRST);
  const { view } = bookmark;
  // The field answers each key at once, however many cards follow it.
  const shownView = useDeferredValue(view);
  const listed = useMemo(
    () => listedFor(user?._id, instructions, translationService),
    // oxlint-disable-next-line react/memo-dependencies, react/exhaustive-deps -- titles and dates change with the texts
    [user, instructions, translationService, t],
  );
  const visible = useMemo(() => visibleEntries(listed, shownView), [listed, shownView]);

  return (
    <>
      {!isOnGlasses && (
        <ListHead
          view={view}
          filters={FILTERS.map((name) => ({ name, text: t(`instructions.main.input.filter.${name}`) }))}
          onChange={bookmark.change}
        />
      )}
      {instructionsFailed && (
        <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={list.requestInstructions} />
      )}
      {visible.length === 0 &&
        !instructionsFailed &&
        (requestingInstructions ? (
          <Loader size="small" />
        ) : (
          <ListNotice icon="search_off" text={t('instructions.main.fallback')} />
        ))}
      <GrowingList
        entries={visible}
        className={`card-grid ${isOnGlasses ? 'on-glasses' : ''}`}
        bookmark={bookmark}
      >
        {(instruction, index) =>
          isOnGlasses ? (
            <GlassesInstructionCard
              key={instruction.id}
              instruction={instruction}
              position={index + 1}
              onStart={() => onAction('start', instruction)}
            />
          ) : (
            <InstructionCard
              key={instruction.id}
              instruction={instruction}
              viewer={viewer}
              isBusy={busyIds.includes(instruction.id)}
              onAction={onAction}
            />
          )
        }
      </GrowingList>
    </>
  );
}
