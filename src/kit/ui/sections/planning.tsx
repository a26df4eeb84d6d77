import { FileText, Paperclip, Pencil, Plus, ShoppingCart, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { phoneSection } from './presets.tsx'
import { Section } from './Section.tsx'
import '../text.css'
import './planning.css'

/** Projects and plans: `<PlanningSection phone={phone} title="Project totals">`. */
export const PlanningSection = phoneSection('planning', 'clipboard', false)

interface PlanningHelpProps {
  phone: boolean
  title?: string
  children: ReactNode
}

export const PlanningHelp = ({ phone, title = 'About this', children }: PlanningHelpProps) => (
  <Section
    title={title}
    icon={
      <span className="qv-question-mark" aria-hidden="true">
        ?
      </span>
    }
    folds={phone ? 'always' : 'never'}
    bare
    named={false}
    className="qv-planning-help qv-section-quiet"
  >
    {children}
  </Section>
)
PlanningHelp.displayName = 'PlanningHelp'

const ICONS = {
  edit: Pencil,
  delete: Trash2,
  attach: Paperclip,
  add: Plus,
  shopping: ShoppingCart,
  document: FileText,
}

/**
 * Takes the place of a button's words on phones. They stand in a `qv-planning-action-label` beside
 * it and are still heard.
 */
export function PlanningActionIcon({ kind }: { kind: keyof typeof ICONS }) {
  const Drawing = ICONS[kind]
  return <Drawing className="qv-planning-action-icon" strokeWidth={1.8} aria-hidden="true" />
}
