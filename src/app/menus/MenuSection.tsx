import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { isExpanded, type SectionId } from '../state/menus.ts'
import { useApp } from '../state/useApp.ts'
import './menu-section.css'

interface MenuSectionProps {
  id: SectionId
  title: string
  /** Content at the right end of the section's header, for example a count or a small button. */
  headerRight?: ReactNode
  onCustomizeTools?: (() => void) | undefined
  children: ReactNode
}

/** Collapsible group of menu entries. Its content stays mounted while it is collapsed. */
export function MenuSection({
  id,
  title,
  headerRight,
  onCustomizeTools,
  children,
}: MenuSectionProps) {
  const { menus } = useApp()
  const isOpen = useStore(menus, (state) => isExpanded(state, id))
  return (
    <section className={`qv-menu-section qv-shape-container ${isOpen ? '' : 'qv-shape-row'}`}>
      <div className="qv-menu-section-header">
        <button type="button" aria-expanded={isOpen} onClick={() => menus.toggleSection(id)}>
          <ChevronRight aria-hidden />
          <span>{title}</span>
        </button>
        {headerRight}
        {isOpen && onCustomizeTools && (
          <IconButton
            icon="settings"
            label={`Customize tools in ${title}`}
            title="Customize Tools"
            onClick={onCustomizeTools}
          />
        )}
      </div>
      <AnimatedCollapse open={isOpen} keepMounted>
        {children}
      </AnimatedCollapse>
    </section>
  )
}
