import { ChevronRight } from 'lucide-react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  FieldGrid,
  IconButton,
  Menu,
  TextAreaField,
  TextField,
  type MenuEntry,
} from '../../../kit/ui/index.ts'
import type { PlanComponent } from '../records.ts'

interface EntryComponentCardProps {
  component: PlanComponent
  isOpen: boolean
  onToggle: () => void
  onChange: (part: Partial<PlanComponent>) => void
  options: readonly MenuEntry[]
}

/** One component of an entry, to be written; it is saved with the entry. */
export function EntryComponentCard(props: EntryComponentCardProps) {
  const { component, isOpen, onToggle, onChange, options } = props
  const { title, url, overview, instructions, notes } = component
  return (
    <div className="qv-plan-component">
      <header className="qv-planner-component-header">
        <IconButton
          className="qv-plan-fold"
          icon={<ChevronRight aria-hidden="true" />}
          label={`${isOpen ? 'Collapse' : 'Expand'} ${title || 'details'}`}
          aria-expanded={isOpen}
          onClick={onToggle}
        />
        <strong>{title || 'Untitled detail'}</strong>
        <Menu label={`Options for ${title || 'detail'}`} items={options} />
      </header>
      <AnimatedCollapse open={isOpen}>
        <FieldGrid>
          <TextField
            label="Title"
            field="r.title"
            value={title}
            onChange={(text) => onChange({ title: text })}
          />
          <TextField
            label="URL"
            type="url"
            placeholder="https://… (optional)"
            field="r.url"
            value={url}
            onChange={(text) => onChange({ url: text })}
          />
          <TextAreaField
            label="Overview"
            rows={2}
            placeholder="One-line summary (optional)"
            field="r.overview"
            value={overview}
            onChange={(text) => onChange({ overview: text })}
          />
          <TextAreaField
            label="Instructions / Description"
            rows={5}
            placeholder="List the step-by-step instructions or description here"
            field="r.instructions"
            value={instructions}
            onChange={(text) => onChange({ instructions: text })}
          />
          <TextAreaField
            label="Notes"
            placeholder="Notes (optional)"
            field="r.notes"
            value={notes}
            onChange={(text) => onChange({ notes: text })}
          />
        </FieldGrid>
      </AnimatedCollapse>
    </div>
  )
}
