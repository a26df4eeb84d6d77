import type { LineForm } from '../../data/useLineForm.ts'
import { Button, type ButtonProps } from './Button.tsx'
import { Spinner } from './Spinner.tsx'

interface AddButtonProps extends Omit<ButtonProps, 'busy' | 'form'> {
  form: Pick<LineForm<object>, 'isAdding' | 'canAdd'> & Partial<LineForm<object>>
}

/** The button of a `useLineForm`: while lines are on their way, it adds the next one. */
export const AddButton = ({ form, icon, disabled, ...button }: AddButtonProps) => (
  <Button
    type="submit"
    tone="primary"
    {...button}
    icon={form.isAdding ? <Spinner /> : icon}
    disabled={disabled || !form.canAdd}
    formNoValidate={form.onlyRetries}
  />
)
