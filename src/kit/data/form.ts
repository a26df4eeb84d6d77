import type { FormEvent } from 'react'
import type { KeptForm } from '../context/keptForms.ts'
import type { Checks, FieldErrors } from './checks.ts'

/** What `useForm` returns. */
export interface Form<Values> {
  values: Values
  /**
   * Whether there are unsaved changes. While there are, the panel isn't refreshed, and the app asks
   * before closing it.
   */
  dirty: boolean
  saving: boolean
  /** Whether the form is creating a record. Its fields are read-only until the response arrives. */
  readOnly: boolean
  /** Why saving failed. The input is kept. */
  error: string | null
  /** Error messages of single fields, until the user corrects them. */
  errors: FieldErrors<Values>
  /**
   * Changes one or more values. The function stays the same on every render, like the `onChange` of
   * each field.
   */
  change: (values: Partial<Values>) => void
  /**
   * Connects a field of the kit to its value:
   * `<TextField label="Plate" {...form.field('plate')} />`.
   */
  field: <Name extends keyof Values & string>(name: Name) => FormField<Name, Values[Name]>
  /**
   * For `<form onSubmit={form.submit}>`. Returns whether the input was saved. If the user changes
   * the input and submits again during a save, the new input is saved right after it.
   */
  submit: (event?: FormEvent) => Promise<boolean>
  /** Discards unsaved input without asking. "Cancel" in the kit's forms does this automatically. */
  discard: () => void
  /**
   * For navigation that replaces the form. Asks about unsaved input first:
   * `onBack={() => form.confirmDiscard(showList)}`.
   */
  confirmDiscard: (onLeave: () => void, question?: string) => void
}

interface FormField<Name, Value> {
  assistantFieldName: Name
  value: Value
  error: string | undefined
  onChange: (value: Value) => void
  /** Whether the field is read-only, because the form is creating a record. */
  readOnly?: true
}

export interface FormOptions<Values> {
  /**
   * Called when all input is saved, usually to close the form: `{ onSaved: onClose }`. Not called
   * if the user has typed more during the save.
   */
  onSaved?: ((record: Values) => void) | undefined
  /**
   * Set this if each submit creates a new record. The fields are then read-only during the save,
   * because text typed in the meantime would end up in yet another record. Omit it if the form
   * continues as the editor of the new record. To add one record after the other, use
   * `useQuickAddForm`.
   */
  createsRecord?: boolean
  /**
   * Checks that must pass before anything is sent. A string marks a required field: `{ name: 'A
   * name is required.', end: (end, { start }) => end < start && 'It ends too early.' }`.
   */
  checks?: Checks<Values>
  /**
   * Name of a date field that starts with today's date: `{ today: 'day' }`. As long as the form has
   * no input, the field changes to the new date at midnight.
   */
  today?: (keyof Values & string) | false | undefined
  /**
   * Keeps the values while the user looks at something else in the panel: see `useKeptForms`.
   */
  keptForm?: KeptForm
  /** Whether the user can leave without waiting for the response, for minor or very slow saves. */
  canLeaveWhileSaving?: boolean
  /**
   * Question that the user is asked before unsaved input is discarded. Defaults to the panel's
   * question.
   */
  question?: string
}
