import {
  DragDropContext,
  Draggable,
  Droppable,
  useKeyboardSensor,
  type DraggableProvidedDragHandleProps,
} from '@hello-pangea/dnd';
import { createContext, useContext, useId, useLayoutEffect, useState, type ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import type { Drop } from './drop.ts';
import { useMouseWithinList, useTouchWithinList } from './withinList.ts';

import './sortableList.css';

/** What an item spreads over the part by which it is moved, or hands to `DragHandle`. */
export type Handle = DraggableProvidedDragHandleProps | null;

const SENSORS = [useMouseWithinList, useTouchWithinList, useKeyboardSensor];

interface SortableListProps {
  ids: readonly string[];
  onDrop(drop: Drop): void;
  children(id: string, index: number, handle: Handle): ReactNode;
  disabled?: boolean;
  className?: string;
}

/** The listeners to a drop, by list. The library wants one context, also for lists inside lists. */
const Listeners = createContext<Map<string, (drop: Drop) => void> | null>(null);

/** Items that are ordered by mouse, finger or keyboard. Each stays in its own list. */
export function SortableList(props: SortableListProps) {
  const { t } = useKit();
  const outer = useContext(Listeners);
  const [own] = useState(() => new Map<string, (drop: Drop) => void>());
  const say = (step: 'lifted' | 'moved' | 'dropped', { index }: { index: number }) =>
    t(`reusable.sort.${step}`, { '{0}': String(index + 1) });
  if (outer) return <List {...props} listeners={outer} />;
  return (
    <DragDropContext
      enableDefaultSensors={false}
      sensors={SENSORS}
      dragHandleUsageInstructions={t('reusable.sort.keys')}
      onDragStart={({ source }, { announce }) => announce(say('lifted', source))}
      onDragUpdate={({ source, destination }, { announce }) => announce(say('moved', destination ?? source))}
      onDragEnd={(drop, { announce }) => {
        announce(say('dropped', (drop.reason === 'DROP' && drop.destination) || drop.source));
        const hasMoved = drop.destination && drop.destination.index !== drop.source.index;
        if (hasMoved) own.get(drop.source.droppableId)?.(drop);
      }}
    >
      <Listeners value={own}>
        <List {...props} listeners={own} />
      </Listeners>
    </DragDropContext>
  );
}

function List(props: SortableListProps & { listeners: Map<string, (drop: Drop) => void> }) {
  const { ids, onDrop, children, disabled, className = '', listeners } = props;
  const listId = useId();
  useLayoutEffect(() => {
    listeners.set(listId, onDrop);
    return () => void listeners.delete(listId);
  }, [listeners, listId, onDrop]);

  return (
    <Droppable droppableId={listId} type={listId}>
      {(list) => (
        <div ref={list.innerRef} className={`sortable-list ${className}`} {...list.droppableProps}>
          {ids.map((id, index) => (
            <Draggable key={id} draggableId={listId + id} index={index} isDragDisabled={disabled}>
              {(item) => (
                <div ref={item.innerRef} {...item.draggableProps}>
                  {children(id, index, item.dragHandleProps)}
                </div>
              )}
            </Draggable>
          ))}
          {list.placeholder}
        </div>
      )}
    </Droppable>
  );
}

/** The grip of an item; `name` says of which. */
export function DragHandle(props: { handle: Handle; name: string; className?: string }) {
  const { handle, name, className = '' } = props;
  const { t } = useKit();
  return (
    <div
      {...handle}
      className={`drag-handle ${className}`}
      aria-label={handle ? `${t('reusable.sort')}: ${name}` : undefined}
    >
      <Icon name="drag_handle" />
    </div>
  );
}
