import { useId, type ComponentProps, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import '../text.css'
import './field.css'

/** The words around a control. */
export interface FieldWords {
  label: string
  help?: ReactNode
  /** What is wrong with the value; a folded section around it opens to show it. */
  error?: string | null | undefined
  required?: boolean | undefined
  /** Where the place says what the field is for: its name is still heard. */
  hideLabel?: boolean | undefined
  /** Buttons after the label: an explanation, a microphone. */
  beside?: ReactNode
  className?: string | undefined
}

/** What ties the control to its words. */
export interface ControlProps {
  id: string
  required: boolean | undefined
  'aria-invalid': true | undefined
  'aria-describedby': string | undefined
}

interface FieldProps extends Omit<FieldWords, 'label'> {
  label: ReactNode
  children: (control: ControlProps) => ReactNode
}

/** The frame of any field: `<Field label="Colour">{(control) => <ColourWheel {...control} />}</Field>`. */
export function Field({
  label,
  help,
  error,
  required,
  hideLabel,
  beside,
  className,
  children,
}: FieldProps) {
  const id = useId()
  const helpId = `${id}-help`
  const errorId = `${id}-error`
  const name = (
    <label htmlFor={id} className={hideLabel ? 'qv-hidden-text' : undefined}>
      {label}
      {required && <span aria-hidden="true"> *</span>}
    </label>
  )
  return (
    <div className={classes('qv-field', className)}>
      {beside ? (
        <div className="qv-field-name">
          {name}
          {beside}
        </div>
      ) : (
        name
      )}
      {children({
        id,
        required,
        'aria-invalid': error ? true : undefined,
        'aria-describedby': classes(error ? errorId : null, help ? helpId : null) || undefined,
      })}
      {error && (
        <p id={errorId} className="qv-field-error" data-qv-field-error="">
          {error}
        </p>
      )}
      {help && (
        <div id={helpId} className="qv-field-help">
          {help}
        </div>
      )}
    </div>
  )
}

/** A native control with its words around it; its changes arrive as plain values. */
export type NativeFieldProps<Element extends 'input' | 'textarea'> = FieldWords &
  Omit<ComponentProps<Element>, 'id' | 'value' | 'onChange' | keyof FieldWords> & {
    /** The service says null for what nobody has filled in. */
    value: string | null
    onChange: (value: string) => void
    /** The name under which the assistant reads the value. Secrets have none. */
    field?: string | undefined
  }

/** Parts the words of a field from the properties of its control. */
export function splitWords<Props extends FieldWords>(props: Props) {
  const { label, help, error, required, hideLabel, beside, className, ...control } = props
  const words: FieldWords = { label, help, error, required, hideLabel, beside, className }
  return [words, control] as const
}
