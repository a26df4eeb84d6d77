import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { isExpanded, type SectionId } from '../state/menus.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import './menu-section.css'

interface MenuSectionProps {
  id: SectionId
  title: string
  /** At the right end of the header, for example a count or a small button. */
  headerRight?: ReactNode
  onCustomizeTools?: (() => void) | undefined
  children: ReactNode
}

/** A group of entries that the user folds away; what is in it stays as it was. */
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
          <ChevronRight size={14} aria-hidden />
          {title}
        </button>
        {headerRight}
        {isOpen && onCustomizeTools && (
          <button
            type="button"
            aria-label={`Customize tools in ${title}`}
            title="Customize Tools"
            onClick={onCustomizeTools}
          >
            <UiIcon name="settings" />
          </button>
        )}
      </div>
      <AnimatedCollapse open={isOpen} keepMounted>
        <div className="qv-menu-section-entries">{children}</div>
      </AnimatedCollapse>
    </section>
  )
}
