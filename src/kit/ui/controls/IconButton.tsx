import type { ComponentProps } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { Spinner } from './Spinner.tsx'
import { hideRowWhileBusy } from '../lists/hideRowWhileBusy.ts'
import { useBusyButton } from './useBusyButton.ts'
import './icon-button.css'

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children' | 'title'> {
  icon: IconChoice
  /** What the button does. This is its accessible name and its tooltip. */
  label: string
  /** The tooltip, if it should be shorter than the label. */
  title?: string | undefined
  busy?: boolean | undefined
  /** Whether the action removes the record from its list: see `Button`. */
  removesRow?: boolean | undefined
}

export function IconButton({
  icon,
  label,
  title = label,
  busy = false,
  removesRow = icon === 'delete',
  className,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      {...useBusyButton({ busy, ...rest })}
      className={classes('qv-icon-action', className)}
      data-qv-leaves={removesRow ? '' : undefined}
      aria-label={label}
      title={title}
    >
      {busy ? <Spinner ref={removesRow ? hideRowWhileBusy : undefined} /> : renderIcon(icon)}
    </button>
  )
}
IconButton.displayName = 'IconButton'
