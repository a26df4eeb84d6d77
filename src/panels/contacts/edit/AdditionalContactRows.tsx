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
    input: 'email',
    placeholder: 'name@company.example',
    label: 'Work',
  },
  phone: {
    plural: 'phone numbers',
    singular: 'phone number',
    input: 'tel',
    placeholder: '(555) 123-4567',
    label: 'Mobile',
  },
}

/** Fields for additional email addresses or phone numbers of a contact, each with a label. */
export const AdditionalContactRows = memo(function AdditionalContactRows({
  kind,
  rows,
  onChange,
}: AdditionalContactRowsProps) {
  const { plural, singular, input, placeholder, label: newLabel } = KINDS[kind]
  const list = useRef<HTMLFieldSetElement>(null)
  const changeAdditionalContactRow = (index: number, changes: Partial<Labelled>) =>
    onChange(rows.map((row, rowIndex) => (rowIndex === index ? { ...row, ...changes } : row)))
  const focusLastAfterRender = (selector: 'input' | '.qv-button') =>
    requestAnimationFrame(() => {
      const controls = [...(list.current?.querySelectorAll<HTMLElement>(selector) ?? [])]
      controls.at(-1)?.focus()
    })
  return (
    <fieldset ref={list} className="qv-contact-more">
      <legend>Additional {plural}</legend>
      {rows.map(({ label, value }, index) => (
        <div key={index}>
          <Select
            // Number 1 is the contact's main email address or phone number.
            aria-label={`${kind} ${index + 2} label`}
            options={LABELS.includes(label || 'Other') ? LABELS : [...LABELS, label]}
            value={label || 'Other'}
            onChange={(next) => changeAdditionalContactRow(index, { label: next })}
          />
          <input
            type={input}
            aria-label={`Additional ${kind} ${index + 1}`}
            placeholder={placeholder}
            value={joinLinesWithSpaces(value)}
            onChange={({ target }) => changeAdditionalContactRow(index, { value: target.value })}
          />
          <IconButton
            icon="close"
            label={`Remove additional ${kind} ${index + 1}`}
            title={`Remove ${kind}`}
            onClick={() => {
              onChange(rows.filter((_, at) => at !== index))
              // Focuses the button that adds a row. The icon buttons have another class.
              focusLastAfterRender('.qv-button')
            }}
          />
        </div>
      ))}
      <Button
        size="small"
        tone="quiet"
        onClick={() => {
          onChange([...rows, { label: newLabel, value: '' }])
          focusLastAfterRender('input')
        }}
      >
        + Add {singular}
      </Button>
    </fieldset>
  )
})
