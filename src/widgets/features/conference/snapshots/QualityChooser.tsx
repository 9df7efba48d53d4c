import { useEffect, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { Quality } from './snapshotActions.ts';

const QUALITIES = ['remote', 'local'] as const;

/** A select field; glasses, which cannot open one, get buttons for their keys or a dialog for the voice. */
export function QualityChooser({ value, onChange }: { value: Quality; onChange(quality: Quality): void }) {
  const { platformService } = useWidgets();
  const { updateKeyFocus } = useKit();
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  const label = t('snapshot.quality.quality');
  const options = QUALITIES.map((quality) => ({
    value: quality,
    text: t(`snapshot.quality.${quality}`),
    id: `snapshot_quality_${quality}`,
  }));

  useEffect(() => {
    if (!isOpen) return undefined;
    updateKeyFocus();
    return updateKeyFocus;
  }, [isOpen, updateKeyFocus]);

  if (!platformService.isVuzix())
    return <Choice label={label} options={options} value={value} onChange={onChange} />;

  const isSpoken = platformService.isHmt1();
  const close = () => setOpen(false);
  const choose = (quality: Quality) => {
    onChange(quality);
    close();
  };

  return (
    <div className="snapshot-quality">
      <DialogButton aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {`${label} (${t(`snapshot.quality.${value}`)})`}
        {!isSpoken && <Icon name={isOpen ? 'expand_less' : 'expand_more'} />}
      </DialogButton>
      {isOpen &&
        !isSpoken &&
        options.map((option) => (
          <DialogButton
            key={option.id}
            aria-pressed={option.value === value}
            onClick={() => choose(option.value)}
          >
            {option.value === value && <Icon name="check" />}
            {option.text}
          </DialogButton>
        ))}
      {isOpen && isSpoken && (
        <DialogWindow className="confirm-snapshot-dialog" onClose={close}>
          <DialogFrame title={label} onClose={close} className="snapshot-quality">
            {options.map((option) => (
              <label key={option.id}>
                <input
                  type="radio"
                  name="snapshot-quality"
                  checked={option.value === value}
                  readOnly
                  onClick={() => choose(option.value)}
                  vuzix-focus="true"
                />
                {option.text}
              </label>
            ))}
          </DialogFrame>
        </DialogWindow>
      )}
    </div>
  );
}
