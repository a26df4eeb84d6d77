import { FileText, Paperclip, Pencil, Plus, ShoppingCart, Trash2 } from 'lucide-react'
import { phoneSection } from './presets.tsx'
import '../text.css'
import './planning.css'

/** Projects and plans: `<PlanningSection phone={phone} title="Project totals">`. */
export const PlanningSection = phoneSection('planning', 'clipboard', false)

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
