import { memo, useRef } from 'react'
import { Button, IconButton, Select } from '../../../kit/ui/index.ts'
import { joinLinesWithSpaces } from '../../../lib/text.ts'
import type { Labelled } from '../contacts.ts'

interface AdditionalContactRowsProps {
  kind: 'email' | 'phone'
  rows: readonly Labelled[]
  onChange: (rows: Labelled[]) => void
}

const LABELS = ['Work', 'Home', 'Mobile', 'Other']

const KINDS = {
  email: {
    plural: 'emails',
    singular: 'email',
    inputType: 'email',
    placeholder: 'name@company.example',
    defaultLabel: 'Work',
  },
  phone: {
    plural: 'phone numbers',
    singular: 'phone number',
    inputType: 'tel',
    placeholder: '(555) 123-4567',
    defaultLabel: 'Mobile',
  },
}

/** Fields for additional email addresses or phone numbers of a contact, each with a label. */
export const AdditionalContactRows = memo(function AdditionalContactRows({
  kind,
  rows,
  onChange,
}: AdditionalContactRowsProps) {
  const { plural, singular, inputType, placeholder, defaultLabel } = KINDS[kind]
  const fieldset = useRef<HTMLFieldSetElement>(null)
  const addButton = useRef<HTMLButtonElement>(null)
  const changeRow = (index: number, changes: Partial<Labelled>) =>
    onChange(rows.map((row, rowIndex) => (rowIndex === index ? { ...row, ...changes } : row)))
  const addRow = () => {
    onChange([...rows, { label: defaultLabel, value: '' }])
    requestAnimationFrame(() => {
      const inputs = [...(fieldset.current?.querySelectorAll('input') ?? [])]
      inputs.at(-1)?.focus()
    })
  }
  const removeRow = (index: number) => {
    onChange(rows.filter((_, rowIndex) => rowIndex !== index))
    requestAnimationFrame(() => addButton.current?.focus())
  }
  return (
    <fieldset ref={fieldset} className="qv-contact-more">
      <legend>Additional {plural}</legend>
      {rows.map(({ label, value }, index) => (
        <div key={index}>
          <Select
            // Number 1 is the contact's main email address or phone number.
            aria-label={`${kind} ${index + 2} label`}
            options={LABELS.includes(label || 'Other') ? LABELS : [...LABELS, label]}
            value={label || 'Other'}
            onChange={(newValue) => changeRow(index, { label: newValue })}
          />
          <input
            type={inputType}
            aria-label={`Additional ${kind} ${index + 1}`}
            placeholder={placeholder}
            value={joinLinesWithSpaces(value)}
            onChange={({ target }) => changeRow(index, { value: target.value })}
          />
          <IconButton
            icon="close"
            label={`Remove additional ${kind} ${index + 1}`}
            title={`Remove ${kind}`}
            onClick={() => removeRow(index)}
          />
        </div>
      ))}
      <Button ref={addButton} size="small" tone="quiet" onClick={addRow}>
        + Add {singular}
      </Button>
    </fieldset>
  )
})
