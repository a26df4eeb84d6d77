import type { QuickAddForm } from '../../data/useQuickAddForm.ts'
import { Button, type ButtonProps } from './Button.tsx'
import { Spinner } from './Spinner.tsx'

interface AddFormSubmitButtonProps extends Omit<ButtonProps, 'busy' | 'form'> {
  form: Pick<QuickAddForm<object>, 'isAdding' | 'canAdd'> & Partial<QuickAddForm<object>>
}

/**
 * The submit button of a `useQuickAddForm`. It stays enabled while earlier entries are being saved,
 * so that the user can add the next one.
 */
export function AddFormSubmitButton({ form, icon, disabled, ...button }: AddFormSubmitButtonProps) {
  const isDisabled = disabled || !form.canAdd
  return (
    <Button
      type="submit"
      tone="primary"
      {...button}
      icon={form.isAdding ? <Spinner /> : icon}
      formNoValidate={form.onlyRetries}
      // Use `aria-disabled` instead of `disabled`, so that `mousedown` can be canceled. Otherwise,
      // the second click of a double click would move the focus out of the field for the next
      // entry.
      aria-disabled={isDisabled || undefined}
      onMouseDown={(event) => {
        if (isDisabled) event.preventDefault()
      }}
      onClick={isDisabled ? (event) => event.preventDefault() : button.onClick}
    />
  )
}
