import type { ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../kit/icons/index.ts'
import { classes } from '../../kit/ui/classes.ts'

interface MenuEntryProps {
  icon: IconChoice
  isCurrent?: boolean
  /** It can be pressed, but only tells why it isn't for this device. */
  isLimited?: boolean
  tone?: 'danger'
  onClick: () => void
  children: ReactNode
}

export function MenuEntry({
  icon,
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
      <span>{children}</span>
    </button>
  )
}
