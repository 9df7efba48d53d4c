import { useId } from 'react';

import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';
import { Icon } from '../../../ui/Icon.tsx';
import { Toggle } from '../../../ui/Toggle.tsx';

interface Props {
  label: string;
  icon: string;
  devices?: MediaDeviceEntry[];
  selected?: MediaDeviceEntry | '';
  onSelect(device: MediaDeviceEntry | undefined): void;
  isOn: boolean;
  /** The switch can't be used now. */
  isFixed: boolean;
  onSwitch?(isOn: boolean): void;
}

/** One kind of device: which one, and whether it is on. */
export function DeviceChoice({ label, icon, devices = [], selected, onSelect, ...control }: Props) {
  const id = useId();
  const { isOn, isFixed, onSwitch } = control;
  return (
    <div className="device-choice">
      {onSwitch ? (
        <Toggle label={label} value={isOn} disabled={isFixed} onChange={onSwitch} />
      ) : (
        <label htmlFor={id}>{label}</label>
      )}
      <div className="device-choice-list">
        <Icon name={icon} />
        <select
          id={id}
          aria-label={label}
          disabled={devices.length === 0}
          value={selected ? selected.deviceId : ''}
          onChange={({ target }) => onSelect(devices.find(({ deviceId }) => deviceId === target.value))}
        >
          {devices.map((device) => (
            <option key={device.deviceId} value={device.deviceId}>
              {device.label}
            </option>
          ))}
        </select>
      </div>
    </div>
  );
}
