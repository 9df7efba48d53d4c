import { useId, useState } from 'react';

import type { CadQuality } from '../../../../protocol/cadModels.ts';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './cadModelCard.css';

interface CadModelCardProps {
  name: string;
  date: string;
  /** The address of its picture. */
  image: string;
  onStart(qualitySetting: CadQuality): void;
}

const QUALITIES = [
  { value: '0', text: 'reusable.card.cadModel.quality.high' },
  { value: '1', text: 'reusable.card.cadModel.quality.optimized' },
  { value: '2', text: 'reusable.card.cadModel.quality.low' },
] as const;

export function CadModelCard({ name, date, image, onStart }: CadModelCardProps) {
  const t = useTexts();
  const nameId = useId();
  const [quality, setQuality] = useState<CadQuality>('0');
  return (
    <article className="products-model-card" aria-labelledby={nameId}>
      <header>
        <p id={nameId}>{name}</p>
        <p>{date}</p>
      </header>
      <img src={image} alt="" width={200} height={200} loading="lazy" />
      <Choice<CadQuality>
        label={t('reusable.card.cadModel.quality')}
        options={QUALITIES.map(({ value, text }) => ({ value, text: t(text) }))}
        value={quality}
        onChange={setQuality}
      />
      <button
        type="button"
        className="button"
        aria-describedby={nameId}
        onClick={() => onStart(quality)}
        vuzix-focus="true"
      >
        {t('reusable.card.cadModel.startModel')}
      </button>
    </article>
  );
}
