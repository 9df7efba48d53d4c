import { useState } from 'react';

import { Choice } from '../../src/ui/inputs/Choice.tsx';

const options = [
  { value: 'front', text: 'Front camera' },
  { value: 'helmet', text: 'Helmet camera with a name that is longer than any phone is wide' },
];

export default function ChoicesSample() {
  const [value, setValue] = useState('front');
  const choice = { options, value, onChange: setValue };
  return (
    <div style={{ display: 'grid', gap: 20, maxWidth: 560 }}>
      <Choice label="Camera" {...choice} />
      <Choice label="Camera with a picture" hidesLabel icon="videocam" {...choice} />
      <Choice label="Not now" disabled {...choice} />
    </div>
  );
}
