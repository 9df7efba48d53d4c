/*
 * Shows three steps that can be reordered by a handle; `afterDrop` works out the new order from
 * the reported drop.
 */
import { useState } from 'react';

import { afterDrop } from '../../src/ui/inputs/drop.ts';
import { DragHandle, SortableList } from '../../src/ui/inputs/SortableList.tsx';

export default function SortableListSample() {
  // The texts serve as ids too, so no two steps may be the same.
  const [steps, setSteps] = useState(['Switch off', 'Drain the oil', 'Open the housing']);
  return (
    <SortableList ids={steps} onDrop={(drop) => setSteps(afterDrop(steps, drop))}>
      {(step, _index, handle) => (
        <div style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
          <DragHandle handle={handle} name={step} />
          {step}
        </div>
      )}
    </SortableList>
  );
}
