/*
 * Shows tags on many background colours, then a colour choice that recolours two removable tags.
 */
import { useState } from 'react';

import { ColorChoice } from '../../src/ui/inputs/ColorChoice.tsx';
import { Tags } from '../../src/ui/Tags.tsx';

/**
 * Four steps for each of three channels give 64 colours, and three greys make 67. They carry no
 * `#`; it is added on use.
 */
const SHADES = ['00', '55', 'AA', 'FF'];
/** The greys in the middle are the hardest to write on. */
const COLORS = [
  ...SHADES.flatMap((red) => SHADES.flatMap((green) => SHADES.map((blue) => red + green + blue))),
  ...['737373', '757575', '777777'],
];

export default function TagsSample() {
  // Also without `#`, like the list above.
  const [color, setColor] = useState('1D5FA8');
  const [values, setValues] = useState(['Presses', 'Robots']);
  return (
    <>
      <Tags tags={COLORS.map((color) => ({ text: color, color: `#${color}` }))} />
      <ColorChoice label="Colour:" value={color} onChange={setColor} />
      <Tags
        tags={values.map((text) => ({ text, color: `#${color}` }))}
        onRemove={(place) => setValues(values.filter((_, other) => other !== place))}
      />
    </>
  );
}
