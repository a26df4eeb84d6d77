import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../../kit/icons/index.ts'

interface AddMenuItemProps {
  icon: IconChoice
  label: ReactNode
  hint?: string
  onClick: () => void
  hasSubmenu?: boolean
  accent?: boolean
}

export const AddMenuItem = (props: AddMenuItemProps) => {
  const { icon, label, hint, onClick, hasSubmenu = false, accent = false } = props
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      className="qv-menu-item qv-add-item"
      data-accent={accent || undefined}
      aria-haspopup={hasSubmenu ? 'menu' : undefined}
      onClick={onClick}
    >
      {renderIcon(icon)}
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
      {hasSubmenu && <ChevronRight aria-hidden="true" />}
    </button>
  )
}
