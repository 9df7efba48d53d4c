import { Toggle } from '../../../ui/inputs/Toggle.tsx';

interface RestrictionProps<Name extends string> {
  /** What the switch says that leaves nobody out. */
  label: string;
  isOff: boolean;
  onSwitch(isOff: boolean): void;
  offered: Name[];
  chosen: Name[];
  onChoose(chosen: Name[]): void;
  nameOf(name: Name): string;
  /** Cannot be left out. */
  always?: Name;
}

/** Everybody, or a choice of some. */
export function Restriction<Name extends string>(props: RestrictionProps<Name>) {
  const { label, isOff, onSwitch, offered, chosen, onChoose, nameOf, always } = props;
  if (offered.length === 0) return null;
  return (
    <fieldset>
      <Toggle label={label} value={isOff} onChange={onSwitch} />
      {!isOff &&
        offered.map((name) => (
          <Toggle
            key={name}
            label={nameOf(name)}
            value={name === always || chosen.includes(name)}
            disabled={name === always}
            onChange={(isChosen) =>
              onChoose(isChosen ? [...chosen, name] : chosen.filter((other) => other !== name))
            }
          />
        ))}
    </fieldset>
  );
}
