import type { QuickAddForm } from '../../data/useQuickAddForm.ts'
import { Button, type ButtonProps } from './Button.tsx'
import { Spinner } from './Spinner.tsx'

interface AddButtonProps extends Omit<ButtonProps, 'busy' | 'form'> {
  form: Pick<QuickAddForm<object>, 'isAdding' | 'canAdd'> & Partial<QuickAddForm<object>>
}

/**
 * The submit button of a `useQuickAddForm`. It can add the next line while others are being saved.
 */
export function AddFormSubmitButton({ form, icon, disabled, ...button }: AddButtonProps) {
  const isDisabled = disabled || !form.canAdd
  return (
    <Button
      type="submit"
      tone="primary"
      {...button}
      icon={form.isAdding ? <Spinner /> : icon}
      formNoValidate={form.onlyRetries}
      // Don't use `disabled`, because the second click of a double click would then take the focus
      // from the next line.
      aria-disabled={isDisabled || undefined}
      onMouseDown={(event) => {
        if (isDisabled) event.preventDefault()
      }}
      onClick={isDisabled ? (event) => event.preventDefault() : button.onClick}
    />
  )
}
