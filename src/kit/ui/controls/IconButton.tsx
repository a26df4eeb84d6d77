import type { ComponentProps } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { Spinner } from './Spinner.tsx'
import { hideRowDuringRemoval } from '../lists/hideRowDuringRemoval.ts'
import { useBusyButtonProps } from './useBusyButtonProps.ts'
import './icon-button.css'

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children' | 'title'> {
  icon: IconChoice
  /** What the button does. This is its accessible name and its tooltip. */
  label: string
  /** The tooltip, if it should be shorter than the label. */
  title?: string | undefined
  busy?: boolean | undefined
  /**
   * Whether the action removes the record from its list. The row is then hidden while `busy` is
   * set: see `Button`.
   */
  hidesRow?: boolean | undefined
}

export function IconButton({
  icon,
  label,
  title = label,
  busy = false,
  hidesRow = icon === 'delete',
  className,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      {...useBusyButtonProps({ busy, ...rest })}
      className={joinClassNames('qv-icon-action', className)}
      // The style sheet keeps such buttons away from their neighbors.
      data-qv-leaves={hidesRow ? '' : undefined}
      aria-label={label}
      title={title}
    >
      {busy ? <Spinner ref={hidesRow ? hideRowDuringRemoval : undefined} /> : renderIcon(icon)}
    </button>
  )
}
IconButton.displayName = 'IconButton'
