import Tooltip, { type TooltipProps } from '@mui/material/Tooltip';

interface ControlledTooltipProps extends Pick<TooltipProps, 'title' | 'open' | 'placement'> {
  /** What it points at. */
  item: TooltipProps['children'];
  /** Draws it above everything instead of beside the item. */
  enablePortal?: boolean;
}

/** Shows whenever it is `open`, and only then: such as words that can be said to press the item. */
export function ControlledTooltip({
  item,
  open = false,
  enablePortal = false,
  ...props
}: ControlledTooltipProps) {
  return (
    <Tooltip
      {...props}
      arrow
      open={open}
      disableHoverListener
      disableFocusListener
      disableTouchListener
      slotProps={{
        // Beside the item it scrolls below the bars of the page, whose buttons have words of their own.
        popper: { disablePortal: !enablePortal, sx: enablePortal ? undefined : { zIndex: 1 } },
        tooltip: { sx: { fontSize: '1rem' } },
      }}
    >
      {item}
    </Tooltip>
  );
}
