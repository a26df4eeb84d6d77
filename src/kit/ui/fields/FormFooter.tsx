import type { ReactNode } from 'react'
import type { Form } from '../../data/form.ts'
import type { QuickAddForm } from '../../data/useQuickAddForm.ts'
import { AddFormSubmitButton } from '../controls/AddFormSubmitButton.tsx'
import { Button } from '../controls/Button.tsx'
import { ActionError } from '../lists/ActionError.tsx'
import './form-footer.css'

export interface FormButtonsProps {
  form:
    | Pick<Form<object>, 'saving' | 'error' | 'discard'>
    | Pick<QuickAddForm<object>, 'isAdding' | 'canAdd' | 'onlyRetries' | 'error' | 'discard'>
  /** Label of the submit button: "Add expense". */
  saveLabel?: string | undefined
  /** Whether the submit button is enabled. Set it to false while the input can't be saved yet. */
  canSave?: boolean | undefined
  /**
   * Called when the user clicks "Cancel", after unsaved input was discarded. Has to close the form.
   */
  onCancel?: (() => void) | undefined
  /**
   * Asks for a confirmation before "Cancel" discards unsaved input. Use it for long forms:
   * `useConfirmLeave('Discard …?')`.
   */
  confirmCancel?: ((cancel: () => void) => void) | undefined
}

interface FormFooterProps extends FormButtonsProps {
  /** Other actions for the record, such as deleting it. They are at the other end of the footer. */
  children?: ReactNode
}

/**
 * The buttons of a form that fills a panel. They stay in view:
 * `<form onSubmit={form.submit}>…<FormFooter form={form} onCancel={back} /></form>`.
 * For fields that are always there, use a `FormSaveBar`, which appears after a change.
 */
export const FormFooter = ({ children, ...buttons }: FormFooterProps) => (
  <footer className="qv-form-footer">
    {children && <div>{children}</div>}
    <FormButtons {...buttons} />
  </footer>
)

/** The buttons "Cancel" and "Save" of a form, and the reason if saving has failed. */
export function FormButtons({
  form,
  saveLabel = 'Save',
  canSave = true,
  onCancel,
  confirmCancel = (cancel) => cancel(),
}: FormButtonsProps) {
  const isQuickAddForm = 'isAdding' in form
  const cancel = () => {
    form.discard()
    onCancel?.()
  }
  return (
    <>
      <ActionError>{form.error}</ActionError>
      {onCancel && (
        <Button disabled={!isQuickAddForm && form.saving} onClick={() => confirmCancel(cancel)}>
          Cancel
        </Button>
      )}
      {isQuickAddForm ? (
        <AddFormSubmitButton form={form} disabled={!canSave}>
          {saveLabel}
        </AddFormSubmitButton>
      ) : (
        <Button type="submit" tone="primary" busy={form.saving} disabled={!canSave}>
          {saveLabel}
        </Button>
      )}
    </>
  )
}
