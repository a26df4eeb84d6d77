import { useEffect, type KeyboardEvent } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { TextAreaField, TextField } from '../../../../kit/ui/index.ts'
import { parseQuantity } from './pricing.ts'
import type { BlockActions } from './BlockActions.ts'

interface FieldProps {
  /** Name of the field, which is unique among the fields of the document. */
  name: string
  label: string
  disabled?: boolean
  /**
   * Called when the field starts or stops having unsaved text. Only needed in documents, where text
   * already counts as unsaved while the user is typing it.
   */
  onTyping?: BlockActions['onTyping'] | undefined
}

interface InlineSaveFieldProps extends FieldProps {
  value: string
  placeholder?: string
  multiline?: boolean
  onSave: (text: string) => unknown
}

interface SaveOnBlurFieldProps extends InlineSaveFieldProps {
  hideLabel?: boolean
  className?: string
  maxLength?: number
  /** Whether clearing the field restores the previous text. */
  neverEmpty?: boolean
}

/** A text field that saves its changes on blur or, if it has a single line, on Enter. */
export function SaveOnBlurField(props: SaveOnBlurFieldProps) {
  const { name, value, multiline = false, neverEmpty, onTyping, onSave, ...fieldProps } = props
  const form = useTextForm(value, onSave, { name, onTyping })
  const saveOrRestoreText = () => {
    if (neverEmpty && !form.values.text.trim()) form.discard()
    else if (form.dirty) void form.submit()
  }
  const Control = multiline ? TextAreaField : TextField
  return (
    <Control
      {...fieldProps}
      {...form.field('text')}
      assistantFieldName={name}
      error={form.error}
      onBlur={saveOrRestoreText}
      onKeyDown={(event: KeyboardEvent) => {
        if (event.key === 'Enter' && !multiline) saveOrRestoreText()
      }}
    />
  )
}

/**
 * A text field that saves its changes on blur. Unlike `SaveOnBlurField`, it has a note below it,
 * which says that there are unsaved changes, or that they are being saved.
 */
export function InlineSaveField(props: InlineSaveFieldProps) {
  const { name, value, multiline = false, onTyping, onSave, ...fieldProps } = props
  const form = useTextForm(value, onSave, { name, onTyping })
  const Control = multiline ? TextAreaField : TextField
  return (
    <div className="qv-doc-saved-field">
      <Control
        {...fieldProps}
        hideLabel
        {...form.field('text')}
        error={form.error}
        onBlur={() => {
          if (form.dirty) void form.submit()
        }}
      />
      <small role="status">
        {form.saving ? 'Saving…' : form.dirty && 'Edited — click away to save'}
      </small>
    </div>
  )
}

interface QuantityInputProps extends FieldProps {
  value: number
  onSave: (quantity: number) => unknown
}

/**
 * Field for the quantity of a line item. Saves its changes on blur or Enter. Invalid input is
 * replaced with the saved quantity.
 */
export function QuantityInput(props: QuantityInputProps) {
  const { name, value, onTyping, onSave, ...fieldProps } = props
  const saveQuantity = (text: string) => onSave(parseQuantity(text) ?? value)
  const form = useTextForm(String(value), saveQuantity, { name, onTyping })
  const saveOrRestoreQuantity = () => {
    if (!form.dirty) return
    const quantity = parseQuantity(form.values.text)
    if (quantity === null || quantity === value) form.discard()
    else void form.submit()
  }
  return (
    <TextField
      {...fieldProps}
      hideLabel
      className="qv-doc-quantity"
      inputMode="decimal"
      {...form.field('text')}
      error={form.error}
      onBlur={saveOrRestoreQuantity}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        saveOrRestoreQuantity()
      }}
    />
  )
}

/**
 * Returns a form for the text of one field. If saving fails, the text is kept, and the next submit
 * tries again.
 */
function useTextForm(
  savedText: string,
  save: (text: string) => unknown,
  { name, onTyping }: Pick<FieldProps, 'name' | 'onTyping'>,
) {
  const form = useForm({ text: savedText }, async ({ text }) => {
    await save(text)
    return { text }
  })
  const { dirty } = form
  useEffect(() => {
    if (!dirty || !onTyping) return undefined
    onTyping(name, true)
    return () => onTyping(name, false)
  }, [onTyping, name, dirty])
  return form
}
