import type { ReactNode } from 'react'
import type { Form } from '../../data/useForm.ts'
import type { QuickAddForm } from '../../data/useQuickAddForm.ts'
import { AddButton } from '../controls/AddButton.tsx'
import { Button } from '../controls/Button.tsx'
import { Refusal } from '../lists/Refusal.tsx'
import './form-footer.css'

interface FormButtonsProps {
  form:
    | Pick<Form<object>, 'saving' | 'error' | 'discard'>
    | Pick<QuickAddForm<object>, 'isAdding' | 'canAdd' | 'onlyRetries' | 'error' | 'discard'>
  /** What its button says: "Add expense". */
  save?: string | undefined
  /** False while what is typed can't be saved yet. */
  canSave?: boolean | undefined
  /** Closes the form. What is typed there has been given up by then. */
  onCancel?: (() => void) | undefined
  /** Asks before that, where "Cancel" would give up a whole page: `useConfirmLeave('Discard …?')`. */
  confirmCancel?: ((cancel: () => void) => void) | undefined
}

interface FormFooterProps extends FormButtonsProps {
  /** At the other end: what else can be done with the record, such as deleting it. */
  children?: ReactNode
}

/**
 * The end of a form that fills a panel; it stays in view:
 * `<form onSubmit={form.submit}>…<FormFooter form={form} save="Add expense" onCancel={back} /></form>`.
 * Where the fields are always there, a `SaveBar` comes up once something has changed.
 */
export const FormFooter = ({ children, ...buttons }: FormFooterProps) => (
  <footer className="qv-form-footer">
    {children && <div>{children}</div>}
    <FormButtons {...buttons} />
  </footer>
)

/** Why saving failed, the way back and the way on. */
export const FormButtons = ({
  form,
  save = 'Save',
  canSave = true,
  onCancel,
  confirmCancel = (cancel) => cancel(),
}: FormButtonsProps) => (
  <>
    <Refusal>{form.error}</Refusal>
    {onCancel && (
      <Button
        disabled={'saving' in form && form.saving}
        onClick={() =>
          confirmCancel(() => {
            form.discard()
            onCancel()
          })
        }
      >
        Cancel
      </Button>
    )}
    {'saving' in form ? (
      <Button type="submit" tone="primary" busy={form.saving} disabled={!canSave}>
        {save}
      </Button>
    ) : (
      <AddButton form={form} disabled={!canSave}>
        {save}
      </AddButton>
    )}
  </>
)
