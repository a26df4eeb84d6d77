import { classes } from '../classes.ts'
import { Choice, type ChoiceProps } from './Choice.tsx'

type CheckboxFieldProps = Omit<ChoiceProps, 'type'>

/** A box to tick, before its words. */
export const CheckboxField = (props: CheckboxFieldProps) => <Choice {...props} type="checkbox" />

/** A setting that is on or off and holds at once: its switch stands after the words. */
export const ToggleRow = ({ className, ...rest }: CheckboxFieldProps) => (
  <Choice
    {...rest}
    type="checkbox"
    role="switch"
    aria-checked={rest.value}
    className={classes('qv-toggle', className)}
  />
)
