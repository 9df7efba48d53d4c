import type { ReactNode } from 'react';

import type { MediaDeviceEntry } from '../../../protocol/bridge.ts';

interface DeviceSelectProps {
  label: string;
  devices: MediaDeviceEntry[];
  value: string;
  onChange(deviceId: string): void;
  children?: ReactNode;
}

/** The device's own list: the largest touch areas on phones, and no weight on the first page. */
export function DeviceSelect({ label, devices, value, onChange, children }: DeviceSelectProps) {
  return (
    <div className="device-select">
      <label>
        <span>{label}</span>
        <select value={value} onChange={(event) => onChange(event.target.value)}>
          {devices.map((device) => (
            <option key={device.deviceId} value={device.deviceId}>
              {device.label}
            </option>
          ))}
        </select>
      </label>
      {children}
    </div>
  );
}
