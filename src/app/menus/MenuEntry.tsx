import type { ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../kit/icons/index.ts'
import { classes } from '../../kit/ui/classes.ts'

interface MenuEntryProps {
  icon: IconChoice
  /** A second, quieter line. */
  note?: ReactNode
  /** At the right end: a mark, a count. */
  end?: ReactNode
  isCurrent?: boolean
  /** It can be pressed, but only tells why it isn't for this device. */
  isLimited?: boolean
  tone?: 'danger'
  onClick: () => void
  children: ReactNode
}

export function MenuEntry({
  icon,
  note,
  end,
  isCurrent = false,
  isLimited = false,
  tone,
  onClick,
  children,
}: MenuEntryProps) {
  return (
    <button
      type="button"
      className={classes('qv-menu-entry qv-shape-row', isLimited && 'qv-device-limited')}
      data-tone={tone}
      aria-current={isCurrent || undefined}
      aria-disabled={isLimited || undefined}
      onClick={onClick}
    >
      {drawIcon(icon)}
      <span className="qv-menu-entry-words">
        {children}
        {note && <small>{note}</small>}
      </span>
      {end}
    </button>
  )
}

interface MenuRowProps extends MenuEntryProps {
  /** Which one it is: "folder 3" */
  record: string
  actions: ReactNode
}

/** An entry with buttons of its own, which appear at the pointer or the focus and stay on touch. */
export const MenuRow = ({ record, actions, ...entry }: MenuRowProps) => (
  <div className="qv-menu-row" data-qv-record={record}>
    <MenuEntry {...entry} />
    <span className="qv-menu-row-actions">{actions}</span>
  </div>
)
