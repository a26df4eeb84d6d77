import { useId, type ComponentProps, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import './choice.css'
import './field.css'

export interface ChoiceProps extends Omit<
  ComponentProps<'input'>,
  'id' | 'checked' | 'value' | 'onChange'
> {
  type: 'checkbox' | 'radio'
  label: ReactNode
  help?: ReactNode
  /** What is wrong with the choice; a folded section around it opens to show it. */
  error?: string | null | undefined
  value: boolean
  onChange: (value: boolean) => void
  /** The name under which the assistant reads the value. */
  field?: string | undefined
}

/** A box or a button to tick, with its words. */
export function Choice(props: ChoiceProps) {
  const { label, help, error, value, onChange, field, className, ...input } = props
  const id = useId()
  // Its name is the label alone, not all that stands beside it.
  const hasWords = Boolean(help || error)
  return (
    <label className={classes('qv-checkbox', className)}>
      <input
        {...input}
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
