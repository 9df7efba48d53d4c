import Slider from '@mui/material/Slider';
import { useState } from 'react';

import type { PassRate } from '../../../../protocol/training.ts';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { percentOf } from './courseRules.ts';

const MARKS = [0, 100].map((value) => ({ value, label: `${value}%` }));

interface PassRateSliderProps {
  passRate: PassRate;
  onActivate(isActive: boolean): void;
  onChange(value: number | string): void;
}

export function PassRateSlider({ passRate, onActivate, onChange }: PassRateSliderProps) {
  const { active, percent } = passRate;
  const t = useTexts();
  const label = t('training.editor.slider.passRate');
  // What is half written, such as "12.", stays as it was typed.
  const [typed, setTyped] = useState<string | null>(null);

  return (
    <div className="lunderby-slider-wrapper">
      <CheckLine label={label} checked={active} onChange={onActivate} />
      <Slider
        className="lunderby-slider"
        min={0}
        max={100}
        step={5}
        marks={MARKS}
        value={percent}
        disabled={!active}
        slotProps={{ input: { 'vuzix-focus': 'true' } }}
        getAriaLabel={() => label}
        getAriaValueText={(value) => `${value}%`}
        onChange={(_event, value) => onChange(value as number)}
      />
      <StyledTextField
        className="lunderby-slider-input"
        size="small"
        disabled={!active}
        value={typed ?? String(percent)}
        slotProps={{
          htmlInput: { inputMode: 'decimal', 'aria-label': `${label} (%)`, 'vuzix-focus': 'true' },
          input: { endAdornment: '%' },
        }}
        onChange={({ target }) => {
          setTyped(percentOf(target.value) < 100 ? target.value : null);
          onChange(target.value);
        }}
        onBlur={() => setTyped(null)}
      />
    </div>
  );
}
