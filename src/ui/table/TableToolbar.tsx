import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { IconButton } from '../IconButton.tsx';
import { useKit } from '../kit.ts';
import { SearchBar } from '../SearchBar.tsx';

interface TableToolbarProps {
  title: string;
  searchText: string;
  /** Without it there is no search field. */
  onSearch?(text: string): void;
  exportFormats?: readonly string[];
  onExport(format: string): void;
}

export function TableToolbar({ title, searchText, onSearch, exportFormats, onExport }: TableToolbarProps) {
  const { t } = useKit();
  return (
    <div className="data-table-toolbar">
      <h2>{title}</h2>
      {onSearch && (
        <SearchBar value={searchText} onChange={onSearch} placeholder={t('reusable.input.search.label')} />
      )}
      {exportFormats && <ExportMenu formats={exportFormats} onExport={onExport} />}
    </div>
  );
}

function ExportMenu({ formats, onExport }: { formats: readonly string[]; onExport(format: string): void }) {
  const { updateKeyFocus } = useKit();
  const [button, setButton] = useState<HTMLElement | null>(null);
  const close = () => setButton(null);
  return (
    <>
      <IconButton
        icon="download"
        label={formats.join(', ')}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={(event) => setButton(event.currentTarget)}
      />
      <Menu
        id="menu-export"
        open={button !== null}
        anchorEl={button}
        onClose={close}
        slotProps={{ transition: { onEntered: updateKeyFocus, onExited: updateKeyFocus } }}
      >
        {formats.map((format) => (
          <MenuItem
            key={format}
            sx={{ '&&': { minHeight: 48 } }}
            vuzix-focus="true"
            onClick={() => {
              close();
              onExport(format);
            }}
          >
            {format}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
