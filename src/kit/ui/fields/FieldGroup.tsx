import { useId, type ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import type { FieldLabelProps } from './Field.tsx'
import '../text.css'
import './field.css'
import './field-group.css'

export interface FieldGroupProps extends FieldLabelProps {
  disabled?: boolean | undefined
  /** Whether the selected value can't be changed at the moment, because it is being saved. */
  readOnly?: boolean | undefined
  children: ReactNode
}

/** Groups related fields under one label, for example "From" and "Until" under "Quiet hours". */
export function FieldGroup(props: FieldGroupProps) {
  const { label, help, error, required, hideLabel, disabled, readOnly, className, children } = props
  const descriptionId = useId()
  return (
    <fieldset
      className={joinClassNames('qv-field-group', className)}
      disabled={disabled}
      aria-disabled={readOnly || undefined}
      aria-describedby={help || error ? descriptionId : undefined}
    >
      <legend className={hideLabel ? 'qv-hidden-text' : undefined}>
        {label}
        {required && <span aria-hidden="true"> *</span>}
      </legend>
      <div>{children}</div>
      {(help || error) && (
        <div id={descriptionId}>
          {error && (
            <p className="qv-field-error" data-qv-field-error="">
              {error}
            </p>
          )}
          {help && <div className="qv-field-help">{help}</div>}
        </div>
      )}
    </fieldset>
  )
}
