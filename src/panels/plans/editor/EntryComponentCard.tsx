/*
 * Renders one component of an entry as a collapsible card with a header, an options menu and text
 * fields. The card keeps no state of its own: the parent decides whether it is open and receives
 * toggles and edits through callbacks. The displayed text comes from the component prop, so an
 * edit has to travel through the parent to show up.
 */
import { bindFields } from '../../../kit/data/index.ts'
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
import type { PlanComponent } from '../componentRecords.ts'

interface EntryComponentCardProps {
  component: PlanComponent
  isOpen: boolean
  onToggle: () => void
  /**
   * Receives a part of the component, such as a new title, which the parent has to merge with the
   * other fields.
   */
  onChange: (part: Partial<PlanComponent>) => void
  options: readonly MenuEntry[]
}

/** Fields for one component of an entry. It's saved together with the entry. */
export function EntryComponentCard(props: EntryComponentCardProps) {
  const { component, isOpen, onToggle, onChange, options } = props
  // May be empty. The header then shows "Untitled detail," and the labels of the two buttons use a
  // generic word, so that screen readers still get a complete name.
  const { title } = component
  // The assistant knows the fields by names that start with "r."
  const field = bindFields(component, onChange)
  // In each field, assistantFieldName follows the spread props, so it wins over a name that they
  // may contain.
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
          <TextField label="Title" {...field('title')} assistantFieldName="r.title" />
          <TextField
            label="URL"
            type="url"
            placeholder="https://… (optional)"
            {...field('url')}
            assistantFieldName="r.url"
          />
          <TextAreaField
            label="Overview"
            rows={2}
            placeholder="One-line summary (optional)"
            {...field('overview')}
            assistantFieldName="r.overview"
          />
          <TextAreaField
            label="Instructions / Description"
            rows={5}
            placeholder="List the step-by-step instructions or description here"
            {...field('instructions')}
            assistantFieldName="r.instructions"
          />
          <TextAreaField
            label="Notes"
            placeholder="Notes (optional)"
            {...field('notes')}
            assistantFieldName="r.notes"
          />
        </FieldGrid>
      </AnimatedCollapse>
    </div>
  )
}
