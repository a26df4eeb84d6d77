import type { ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../kit/icons/index.ts'
import { joinClassNames } from '../../kit/ui/joinClassNames.ts'

interface MenuEntryProps {
  icon: IconChoice
  /** Second line of the menu entry, in smaller text. */
  note?: ReactNode
  /** Content at the right end of the menu entry, for example a check mark or a count. */
  endContent?: ReactNode
  isCurrent?: boolean
  /**
   * Whether the entry looks disabled, because it isn't available on this device. A click explains
   * why.
   */
  isLimited?: boolean
  tone?: 'danger'
  onClick: () => void
  children: ReactNode
}

export function MenuEntry({
  icon,
  note,
  endContent,
  isCurrent = false,
  isLimited = false,
  tone,
  onClick,
  children,
}: MenuEntryProps) {
  return (
    <button
      type="button"
      className={joinClassNames('qv-menu-entry qv-shape-row', isLimited && 'qv-device-limited')}
      data-tone={tone}
      aria-current={isCurrent || undefined}
      aria-disabled={isLimited || undefined}
      onClick={onClick}
    >
      {renderIcon(icon)}
      <span className="qv-menu-entry-words">
        {children}
        {note && <small>{note}</small>}
      </span>
      {endContent}
    </button>
  )
}

interface MenuRowProps extends MenuEntryProps {
  /** Type and id of the record that the menu entry represents, for example "folder 3". */
  record: string
  actions: ReactNode
}

/**
 * Menu entry with action buttons. The buttons appear on hover or focus, and are always visible on
 * touch devices.
 */
export const MenuRow = ({ record, actions, ...entry }: MenuRowProps) => (
  <div className="qv-menu-row" data-qv-record={record}>
    <MenuEntry {...entry} />
    <span className="qv-menu-row-actions">{actions}</span>
  </div>
)
