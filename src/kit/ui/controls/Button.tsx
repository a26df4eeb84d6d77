import type { ComponentProps } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { joinTexts } from './joinTexts.ts'
import { Spinner } from './Spinner.tsx'
import { leaveRow } from '../lists/leaveRow.ts'
import { useBusyButton } from './useBusyButton.ts'
import './button.css'

export interface ButtonProps extends ComponentProps<'button'> {
  /** `primary` is for the one thing to do next; `danger` for what can't be undone. */
  tone?: 'primary' | 'secondary' | 'quiet' | 'danger'
  size?: 'normal' | 'small'
  icon?: IconChoice | undefined
  /** Its work is running: a second press does nothing, and the focus stays. */
  busy?: boolean | undefined
  /**
   * Its work takes the record out of the list: from the press on the row isn't shown, until that has failed.
   * An icon "delete" says so by itself; for a part of the record it is false.
   */
  leaves?: boolean | undefined
}

export function Button({
  tone = 'secondary',
  size = 'normal',
  icon,
  busy = false,
  leaves = icon === 'delete',
  className,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...useBusyButton({ busy, ...rest })}
      className={classes('qv-button', className)}
      data-tone={tone}
      data-size={size}
      data-spinner={busy && !icon ? 'added' : undefined}
    >
      {busy ? <Spinner ref={leaves ? leaveRow : undefined} /> : icon && drawIcon(icon)}
      {joinTexts(children)}
    </button>
  )
}
