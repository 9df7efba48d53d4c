import { useEffect, useState } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { GenericCard } from '../../../../../ui/cards/GenericCard.tsx';
import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { fileAddress } from '../../../../../ui/files/mediaFile.ts';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { assetPaths } from '../../../../app/addresses/assetPaths.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { InfoButton } from '../../../editing/InfoButton.tsx';
import { bylineOf } from '../../dashboard/cards/cardRules.ts';
import { createTrainingView } from '../../dashboard/trainingView.ts';
import { viewSlice } from '../../dashboard/viewSlice.ts';
import { useEditedLinks } from '../useTrainingEditor.ts';
import { dependentsOf } from './chain.ts';
import { DependencyGraphDialog, isWideEnough } from './DependencyGraphDialog.tsx';
import { DependencySelection, type Selection } from './DependencySelection.tsx';

import './dependencies.css';

const LIST = 'training.editor.dependencyList';

/** What the course builds on, and what builds on it. */
export function TrainingDependencyList() {
  const t = useTexts();
  const { requestTrainings } = useService(createTrainingView);
  const { courses, requestingTrainings: isLoading } = useWidgetsState(viewSlice.of);
  // A page that comes back to its editor has not seen the dashboard, which loads them.
  const areUnknown = isLoading === undefined;
  useEffect(() => {
    if (areUnknown) void requestTrainings();
  }, [areUnknown, requestTrainings]);
  const edited = useEditedLinks();
  const [dialog, setDialog] = useState<'selection' | 'graph' | Course>();
  const [selection, setSelection] = useState<Selection>({ pending: edited.dependencies });
  const [applied, setApplied] = useState(edited.dependencies);
  if (applied !== edited.dependencies) {
    setApplied(edited.dependencies);
    setSelection({ pending: edited.dependencies });
  }
  const [isGraphExpanded, setGraphExpanded] = useState(isWideEnough);
  const close = () => setDialog(undefined);

  const groups = {
    blockedBy: courses.filter(({ _id }) => edited.dependencies.includes(_id)),
    blocks: dependentsOf(edited, courses),
  };
  return (
    <>
      <div className="training-heading">
        <h2>{t(`${LIST}.header.title`)}</h2>
        <InfoButton title={t(`${LIST}.info.title`)} content={t(`${LIST}.info.content`)} />
      </div>
      <div className="dependency-actions">
        <button type="button" className="button" onClick={() => setDialog('selection')} vuzix-focus="true">
          <Icon name="account_tree" />
          {t(`${LIST}.actions.edit`)}
        </button>
        <button type="button" className="button" onClick={() => setDialog('graph')} vuzix-focus="true">
          <Icon name="insights" />
          {t(`${LIST}.actions.graph`)}
        </button>
      </div>
      <div className="dependency-groups">
        {(['blockedBy', 'blocks'] as const).map(
          (name) =>
            groups[name].length > 0 && (
              <section key={name}>
                <h3>{t(`${LIST}.dependencies.${name}`)}</h3>
                {groups[name].map((course) => (
                  <CourseCard key={course._id} course={course} onOpen={() => setDialog(course)} />
                ))}
              </section>
            ),
        )}
      </div>
      {dialog === 'selection' && (
        <DependencySelection {...selection} edited={edited} onChange={setSelection} onClose={close} />
      )}
      {dialog === 'graph' && (
        <DependencyGraphDialog
          edited={edited}
          isExpanded={isGraphExpanded}
          onExpand={setGraphExpanded}
          onClose={close}
        />
      )}
      {typeof dialog === 'object' && <DependenciesDialog course={dialog} onClose={close} />}
    </>
  );
}

function CourseCard({ course, onOpen }: { course: Course; onOpen(): void }) {
  const t = useTexts();
  const { server } = useKit();
  const { getTranslation, dateToString } = useWidgets().translationService;
  const picture = course.avatar?.[0];
  const title = getTranslation(course.title);
  return (
    <GenericCard
      width={275}
      title={title}
      subheader={bylineOf(course, dateToString)}
      image={picture ? fileAddress(server, picture.id) : assetPaths.images.custom.thumbnail}
      footerActions={
        <button
          type="button"
          className="button"
          aria-label={`${t(`${LIST}.card.showDependencies`)}: ${title}`}
          onClick={onOpen}
          vuzix-focus="true"
        >
          {t(`${LIST}.card.showDependencies`)}
        </button>
      }
    />
  );
}

function DependenciesDialog({ course, onClose }: { course: Course; onClose(): void }) {
  const t = useTexts();
  const { width } = useWindowSize();
  const { getTranslation, dateToString } = useWidgets().translationService;
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const needed = courses.filter(({ _id }) => course.dependencies?.includes(_id));
  return (
    <DialogWindow fullScreen={width < 431} onClose={onClose}>
      <DialogFrame
        title={`${t(`${LIST}.card.dependencies`)} ${getTranslation(course.title)}`}
        onClose={onClose}
      >
        {needed.length === 0 ? (
          <p>{t(`${LIST}.card.noDependencies`)}</p>
        ) : (
          <ul className="dependency-lines">
            {needed.map((one) => (
              <li key={one._id}>
                {getTranslation(one.title)}
                <span>{bylineOf(one, dateToString)}</span>
              </li>
            ))}
          </ul>
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
