import { useId, type ComponentProps, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import './choice.css'

export interface CheckboxFieldProps extends Omit<
  ComponentProps<'input'>,
  'id' | 'type' | 'checked' | 'onChange'
> {
  label: ReactNode
  help?: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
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
      aria-checked={rest.checked}
      className={classes('qv-toggle', className)}
    />
  )
}

function Choice({ label, help, onChange, field, className, ...input }: CheckboxFieldProps) {
  const helpId = useId()
  return (
    <label className={className}>
      <input
        {...input}
        type="checkbox"
        data-panel-field={field}
        aria-describedby={help ? helpId : undefined}
        onChange={(event) => onChange(event.target.checked)}
      />
      <span>
        {label}
        {help && <small id={helpId}>{help}</small>}
      </span>
    </label>
  )
}
