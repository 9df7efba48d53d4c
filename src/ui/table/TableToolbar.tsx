import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { IconButton } from '../icons/IconButton.tsx';
import { SearchBar } from '../inputs/SearchBar.tsx';
import { useKit } from '../kit.ts';

interface TableToolbarProps {
  title: string;
  searchText: string;
  /** Without it there is no search field. */
  onSearch?(text: string): void;
  exportFormats?: readonly string[];
  isExporting?: boolean | undefined;
  onExport(format: string): void;
}

export function TableToolbar(props: TableToolbarProps) {
  const { title, searchText, onSearch, exportFormats, isExporting, onExport } = props;
  const { t } = useKit();
  return (
    <div className="data-table-toolbar">
      <h2>{title}</h2>
      {onSearch && (
        <SearchBar value={searchText} onChange={onSearch} placeholder={t('reusable.input.search.label')} />
      )}
      {exportFormats && <ExportMenu formats={exportFormats} isBusy={isExporting} onExport={onExport} />}
    </div>
  );
}

interface ExportMenuProps {
  formats: readonly string[];
  isBusy: boolean | undefined;
  onExport(format: string): void;
}

function ExportMenu({ formats, isBusy, onExport }: ExportMenuProps) {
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
        aria-busy={isBusy}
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
