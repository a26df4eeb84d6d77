import type { ComponentProps } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { joinAdjacentTexts } from './joinAdjacentTexts.ts'
import { Spinner } from './Spinner.tsx'
import { hideRowDuringRemoval } from '../lists/hideRowDuringRemoval.ts'
import { useBusyButtonProps } from './useBusyButtonProps.ts'
import './button.css'

export interface ButtonProps extends ComponentProps<'button'> {
  /** `primary` is for the main action, and `danger` for actions that can't be undone. */
  tone?: 'primary' | 'secondary' | 'quiet' | 'danger'
  size?: 'normal' | 'small'
  icon?: IconChoice | undefined
  /**
   * Whether the action is running. Another click then does nothing, and the button keeps the focus.
   */
  busy?: boolean | undefined
  /**
   * Whether the action removes the record from its list. The row is then hidden from the click on,
   * and reappears if the action fails. Defaults to true for the icon "delete". Set it to false if
   * only a part of the record is deleted.
   */
  hidesRow?: boolean | undefined
}

export function Button({
  tone = 'secondary',
  size = 'normal',
  icon,
  busy = false,
  hidesRow = icon === 'delete',
  className,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...useBusyButtonProps({ busy, ...rest })}
      className={joinClassNames('qv-button', className)}
      data-tone={tone}
      data-size={size}
      data-spinner={busy && !icon ? 'added' : undefined}
    >
      {busy ? (
        // The ref hides the row as soon as the spinner is mounted.
        <Spinner ref={hidesRow ? hideRowDuringRemoval : undefined} />
      ) : (
        icon && renderIcon(icon)
      )}
      {/* Otherwise, "Send (3)" would have gaps when the browser translates the page. */}
      {joinAdjacentTexts(children)}
    </button>
  )
}
