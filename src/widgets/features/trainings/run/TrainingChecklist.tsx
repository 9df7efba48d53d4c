import { useState, type ReactNode } from 'react';

import type { TrainingProgress } from '../../../../protocol/training.ts';
import { writeWeekday } from '../../../../shared/dates.ts';
import { localeOf } from '../../../../shared/texts/texts.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { Written } from '../../instructions/run/Written.tsx';
import { shorten } from '../../instructions/shorten.ts';
import { resultsOf, type ShownAnswer } from './runRules.ts';
import { trainingRunSlice, type RunningCourse } from './runSlice.ts';

import './trainingChecklist.css';

const LONGEST_TITLE = 40;

const percent = (score?: number) => (typeof score === 'number' ? `${score.toFixed(1)} %` : '–');

/** How the course has ended, and for a finished one what was answered. */
export function TrainingChecklist({
  course,
  progress,
}: {
  course: RunningCourse;
  progress: TrainingProgress;
}) {
  const t = useTexts();
  const { getTranslation, getWritten, getLanguage } = useWidgets().translationService;
  const name = useWidgetsState((state) => state.user.me.user?.name);
  const { progressState, progressDate, progressData } = progress;
  const { active, percent: passRate } = course.passInPercent;
  const isFinished = progressState === 'Finished';
  const [end] = useState(() => new Date());
  const title = shorten(getTranslation(course.title), LONGEST_TITLE);
  const day = (date: Date) => writeWeekday(date, getLanguage());
  const stored = progressData.currentMultipleChoice;
  const results = isFinished ? resultsOf(course.lessons, Array.isArray(stored) ? stored : [stored]) : [];

  const score = isFinished ? progressData.progressInPercent : progressData.failedProgressInPercent;

  return (
    <div id="controll-container" className="training-checklist">
      <h1 className="training-start-title-text">
        {t(`training.run.checklist.${isFinished ? 'titleTraining' : 'titleTrainingFailed'}`, {
          '${0}': title,
        })}
      </h1>
      <dl>
        <Detail name="participants" value={name} />
        <Detail name="startTraining" value={day(new Date(progressDate))} />
        <Detail name="endTraining" value={day(end)} />
      </dl>
      {active && (
        <>
          {!isFinished && <p>{t('training.run.checklist.failedInfo')}</p>}
          <dl>
            <Detail name="minPassRate" value={`${passRate} %`} />
            <Detail name="scoreAchieved" value={percent(score)} />
          </dl>
        </>
      )}
      {results.map(({ instruction, index, questions }) => (
        <Panel key={instruction._id} badge={index + 1} title={getWritten(instruction.title)}>
          {questions.map(({ step, index: stepIndex, possible, given }) => (
            <Panel key={step._id} isStep badge={stepIndex + 1} title={getWritten(step.title)}>
              <div lang={localeOf(getWritten(step.content).locale)}>
                <StoredHtml html={getTranslation(step.content)} className="training-check-parser" />
              </div>
              <h2>{t('training.run.checklist.multipleChoice')}</h2>
              <div className="training-answers">
                <Answers name="selectionAnswers" answers={possible} />
                <Answers name="userAnswers" answers={given} isGiven />
              </div>
            </Panel>
          ))}
        </Panel>
      ))}
    </div>
  );
}

type DetailName = 'participants' | 'startTraining' | 'endTraining' | 'minPassRate' | 'scoreAchieved';

function Detail({ name, value }: { name: DetailName; value?: string }) {
  return (
    <div>
      <dt>{useTexts()(`training.run.checklist.${name}`)}</dt>
      <dd>{value}</dd>
    </div>
  );
}

interface PanelProps {
  badge: number;
  title: { text: string; locale: string };
  isStep?: boolean;
  children: ReactNode;
}

function Panel({ badge, title, isStep, children }: PanelProps) {
  const unnamed = useTexts()('instructions.editor.stepForm.text.title.default');
  return (
    <details className="training-checklist-panel">
      <summary vuzix-focus="true">
        <span className={`run-badge ${isStep ? 'training-step-avatar' : 'training-lesson-avatar'}`}>
          {badge}
        </span>
        <span lang={title.text ? localeOf(title.locale) : undefined} dir="auto">
          {shorten(title.text || `${unnamed} ${badge}`, LONGEST_TITLE)}
        </span>
        <Icon name="expand_more" />
      </summary>
      {children}
    </details>
  );
}

interface AnswersProps {
  name: 'selectionAnswers' | 'userAnswers';
  answers: ShownAnswer[];
  /** Shows the answers in grey, or in red where they are wrong. */
  isGiven?: boolean;
}

function Answers({ name, answers, isGiven }: AnswersProps) {
  const t = useTexts();
  const locale = useWidgetsState((state) => trainingRunSlice.of(state).locale);
  return (
    <section>
      <h3>{t(`training.run.checklist.totalOverview.${name}.text`)}</h3>
      <ol className={isGiven ? 'is-given' : undefined}>
        {answers.map(({ title, mark }, place) => (
          // oxlint-disable-next-line react/no-array-index-key -- the same answer may have been given twice
          <li key={place} className={mark && `is-${mark}`}>
            <Written texts={title} locale={locale} instead="–" />
            {mark && (
              <small>
                <Icon name={mark === 'correct' ? 'check_circle' : 'cancel'} size={20} />
                {t(`instructions.run.question.${mark}`)}
              </small>
            )}
          </li>
        ))}
      </ol>
    </section>
  );
}
