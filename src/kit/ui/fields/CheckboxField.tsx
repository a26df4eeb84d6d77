import { useId, type ComponentProps, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import './choice.css'
import './field.css'

export interface CheckboxFieldProps extends Omit<
  ComponentProps<'input'>,
  'id' | 'type' | 'checked' | 'value' | 'onChange'
> {
  label: ReactNode
  help?: ReactNode
  /** What is wrong with the choice; a folded section around it opens to show it. */
  error?: string | null | undefined
  value: boolean
  onChange: (value: boolean) => void
  /** The name under which the assistant reads the value. */
  field?: string
}

/** A box to tick, before its words. */
export function CheckboxField({ className, ...rest }: CheckboxFieldProps) {
  return <Choice {...rest} className={classes('qv-checkbox', className)} />
}

/** A setting that is on or off and holds at once: its switch stands after the words. */
export function ToggleRow({ className, ...rest }: CheckboxFieldProps) {
  return (
    <Choice
      {...rest}
      role="switch"
      aria-checked={rest.value}
      className={classes('qv-toggle', className)}
    />
  )
}

function Choice(props: CheckboxFieldProps) {
  const { label, help, error, value, onChange, field, className, ...input } = props
  const id = useId()
  // Its name is the label alone, not all that stands beside it.
  const hasWords = Boolean(help || error)
  return (
    <label className={className}>
      <input
        {...input}
        type="checkbox"
        checked={value}
        data-panel-field={field}
        aria-invalid={error ? true : undefined}
        aria-labelledby={hasWords ? `${id}-label` : undefined}
        aria-describedby={hasWords ? `${id}-words` : undefined}
        onChange={(event) => onChange(event.target.checked)}
      />
      {hasWords ? (
        <span>
          <span id={`${id}-label`}>{label}</span>
          <small id={`${id}-words`}>
            {error && (
              <span className="qv-field-error" data-qv-field-error="">
                {error}
              </span>
            )}
            {help}
          </small>
        </span>
      ) : (
        <span>{label}</span>
      )}
    </label>
  )
}
