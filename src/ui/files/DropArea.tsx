import { useState, type DragEvent, type ReactNode } from 'react';

import { acceptedFiles } from '../../shared/rules/uploadRules.ts';

import './dropArea.css';

interface DropAreaProps {
  mimeTypes: string[];
  /** Takes several files at once. */
  multiple?: boolean;
  onFiles(files: File[]): void;
  children: ReactNode;
}

const holdsFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files');

// A file that misses its area would be opened by the browser, in place of the page and everything typed there.
window.addEventListener('dragover', (event) => {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'none';
});

/** Takes files that are dropped on it, or chosen after a press. */
export function DropArea({ mimeTypes, multiple, onFiles, children }: DropAreaProps) {
  const [isOver, setOver] = useState(false);

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- what is dropped can also be chosen
    <label
      className={`drop-area${isOver ? ' is-over' : ''}`}
      onDragOver={(event) => {
        if (!holdsFiles(event)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
        setOver(true);
      }}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(false);
      }}
      onDrop={(event) => {
        if (!holdsFiles(event)) return;
        event.preventDefault();
        setOver(false);
        onFiles([...event.dataTransfer.files]);
      }}
    >
      <input
        type="file"
        accept={acceptedFiles(mimeTypes)}
        multiple={multiple}
        onChange={({ currentTarget }) => {
          onFiles([...(currentTarget.files ?? [])]);
          // The same file can be chosen again.
          currentTarget.value = '';
        }}
        vuzix-focus="true"
      />
      {children}
    </label>
  );
}
