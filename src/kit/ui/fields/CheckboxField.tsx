import { joinClassNames } from '../joinClassNames.ts'
import { CheckboxOrRadio, type CheckboxOrRadioProps } from './CheckboxOrRadio.tsx'

type CheckboxFieldProps = Omit<CheckboxOrRadioProps, 'type'>

/** A checkbox with its label after it. */
export const CheckboxField = (props: CheckboxFieldProps) => (
  <CheckboxOrRadio {...props} type="checkbox" />
)

/** A setting that takes effect immediately. Its switch is after the label. */
export const ToggleRow = ({ className, ...rest }: CheckboxFieldProps) => (
  <CheckboxOrRadio
    {...rest}
    type="checkbox"
    role="switch"
    aria-checked={rest.value}
    className={joinClassNames('qv-toggle', className)}
  />
)
