import { useId, type ComponentProps, type ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import '../text.css'
import './field.css'

/** The label, help and error message of a form control. */
export interface FieldLabelProps {
  label: string
  help?: ReactNode
  /** Error message for the value. A collapsed section around it expands to show it. */
  error?: string | null | undefined
  required?: boolean | undefined
  /** Hides the label if its place makes it obvious. Screen readers still announce it. */
  hideLabel?: boolean | undefined
  /** Buttons after the label, such as help or a microphone. */
  beside?: ReactNode
  className?: string | undefined
}

/** Attributes that connect a form control to its label, help and error message. */
export interface ControlProps {
  id: string
  required: boolean | undefined
  'aria-invalid': true | undefined
  'aria-describedby': string | undefined
}

interface FieldProps extends Omit<FieldLabelProps, 'label'> {
  label: ReactNode
  children: (control: ControlProps) => ReactNode
}

/**
 * Adds a label, help and an error to any control:
 * `<Field label="Color">{(control) => <ColorWheel {...control} />}</Field>`.
 */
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
  const labelElement = (
    <label htmlFor={id} className={hideLabel ? 'qv-hidden-text' : undefined}>
      {label}
      {required && <span aria-hidden="true"> *</span>}
    </label>
  )
  return (
    <div className={joinClassNames('qv-field', className)}>
      {beside ? (
        <div className="qv-field-name">
          {labelElement}
          {beside}
        </div>
      ) : (
        labelElement
      )}
      {children({
        id,
        required,
        'aria-invalid': error ? true : undefined,
        'aria-describedby':
          [error && errorId, help && helpId].filter(Boolean).join(' ') || undefined,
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

/**
 * Props of a field with a native control, such as a text area. `onChange` is called with the plain
 * value.
 */
export type NativeFieldProps<Element extends 'input' | 'textarea'> = FieldLabelProps &
  Omit<ComponentProps<Element>, 'id' | 'value' | 'onChange' | keyof FieldLabelProps> & {
    /** Text in the field. The service sends null if nothing was filled in. */
    value: string | null
    onChange: (value: string) => void
    /**
     * Name by which the assistant identifies this field when it reads the panel. Secrets have none.
     */
    assistantFieldName?: string | undefined
  }

/** Separates the label, help and error message of a field from the props of its control. */
export function splitLabelAndControlProps<Props extends FieldLabelProps>(props: Props) {
  const { label, help, error, required, hideLabel, beside, className, ...controlProps } = props
  const labelProps: FieldLabelProps = { label, help, error, required, hideLabel, beside, className }
  return [labelProps, controlProps] as const
}
