import type { MediaDeviceEntry } from '../../../../protocol/bridge.ts';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { Toggle } from '../../../../ui/Toggle.tsx';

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
  const { isOn, isFixed, onSwitch } = control;
  return (
    <div>
      {onSwitch && <Toggle label={label} value={isOn} disabled={isFixed} onChange={onSwitch} />}
      <Choice
        label={label}
        hidesLabel={onSwitch !== undefined}
        icon={icon}
        disabled={devices.length === 0}
        options={devices.map((device) => ({ value: device.deviceId, text: device.label }))}
        value={selected ? selected.deviceId : ''}
        onChange={(id) => onSelect(devices.find(({ deviceId }) => deviceId === id))}
      />
    </div>
  );
}
