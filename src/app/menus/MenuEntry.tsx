import type { ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../kit/icons/index.ts'

interface MenuEntryProps {
  icon: IconChoice
  isCurrent?: boolean
  onClick: () => void
  children: ReactNode
}

export function MenuEntry({ icon, isCurrent = false, onClick, children }: MenuEntryProps) {
  return (
    <button
      type="button"
      className="qv-menu-entry qv-shape-row"
      aria-current={isCurrent || undefined}
      onClick={onClick}
    >
      {drawIcon(icon)}
      <span>{children}</span>
    </button>
  )
}
