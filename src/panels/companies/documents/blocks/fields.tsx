import { useEffect, type KeyboardEvent } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { TextAreaField, TextField } from '../../../../kit/ui/index.ts'
import { parseQuantity } from './pricing.ts'
import type { SectionActions } from './SectionActions.ts'

interface BlurFieldProps {
  /** Only needed in documents, where text already counts as unsaved while the user is typing it. */
  sectionActions?: Pick<SectionActions, 'onTyping'> | undefined
  /** Name of the field, which is unique among the fields of the document. */
  name: string
}

/**
 * Returns the props of a text field that saves on blur. If saving fails, the text is kept and the
 * next blur tries again.
 */
function useSaveOnBlur(
  value: string,
  save: (text: string) => unknown,
  { sectionActions, name }: BlurFieldProps,
) {
  const form = useForm({ text: value }, async ({ text }) => {
    await save(text)
    return { text }
  })
  const { dirty } = form
  useEffect(() => {
    if (!dirty || !sectionActions) return undefined
    sectionActions.onTyping(name, true)
    return () => sectionActions.onTyping(name, false)
  }, [sectionActions, name, dirty])
  return form
}

interface InlineSaveFieldProps extends BlurFieldProps {
  label: string
  value: string
  placeholder: string
  multiline?: boolean
  disabled?: boolean
  onSave: (text: string) => unknown
}

/**
 * A text field that saves its changes on blur. Below it, a note says that there are unsaved changes,
 * or that they are being saved.
 */
export function InlineSaveField(props: InlineSaveFieldProps) {
  const {
    label,
    value,
    placeholder,
    multiline = false,
    disabled,
    onSave,
    ...blurFieldProps
  } = props
  const form = useSaveOnBlur(value, onSave, blurFieldProps)
  const Control = multiline ? TextAreaField : TextField
  return (
    <div className="qv-doc-saved-field">
      <Control
        label={label}
        hideLabel
        placeholder={placeholder}
        disabled={disabled}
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

interface SaveOnBlurFieldProps extends BlurFieldProps {
  label: string
  hideLabel?: boolean
  placeholder?: string
  className?: string
  maxLength?: number
  multiline?: boolean
  /** Whether clearing the field restores the previous text. */
  neverEmpty?: boolean
  value: string
  disabled?: boolean
  onCommit: (text: string) => unknown
}

/** A text field that saves its changes on blur or, if it has a single line, on Enter. */
export function SaveOnBlurField(props: SaveOnBlurFieldProps) {
  const {
    value,
    multiline = false,
    neverEmpty,
    disabled,
    onCommit,
    sectionActions,
    name,
    ...fieldProps
  } = props
  const form = useSaveOnBlur(value, onCommit, { sectionActions, name })
  const saveOrRestoreText = () => {
    if (neverEmpty && !form.values.text.trim()) form.discard()
    else if (form.dirty) void form.submit()
  }
  const Control = multiline ? TextAreaField : TextField
  return (
    <Control
      {...fieldProps}
      disabled={disabled}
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

interface QuantityInputProps extends BlurFieldProps {
  label: string
  value: number
  disabled?: boolean
  onCommit: (quantity: number) => unknown
}

/** Field for the quantity of a line item. Invalid input is replaced with the saved quantity. */
export function QuantityInput({
  label,
  value,
  disabled,
  onCommit,
  ...blurFieldProps
}: QuantityInputProps) {
  const form = useSaveOnBlur(
    String(value),
    (text) => onCommit(parseQuantity(text) ?? value),
    blurFieldProps,
  )
  const saveOrDiscardQuantityChange = () => {
    if (!form.dirty) return
    const quantity = parseQuantity(form.values.text)
    if (quantity === null || quantity === value) form.discard()
    else void form.submit()
  }
  return (
    <TextField
      label={label}
      hideLabel
      className="qv-doc-quantity"
      inputMode="decimal"
      disabled={disabled}
      {...form.field('text')}
      error={form.error}
      onBlur={saveOrDiscardQuantityChange}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        saveOrDiscardQuantityChange()
      }}
    />
  )
}
