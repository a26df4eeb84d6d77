import { use, type KeyboardEventHandler, type ReactNode } from 'react'
import { UnsavedInputContext } from '../../context/unsavedInputContext.ts'
import type { Form } from '../../data/form.ts'
import { DialogFooter, ModalDialog } from '../layers/ModalDialog.tsx'
import { FieldGrid } from './FieldGrid.tsx'
import { FormButtons, type FormButtonsProps } from './FormFooter.tsx'

interface EditFormDialogProps {
  form: Pick<Form<object>, 'dirty' | 'submit' | 'saving' | 'error' | 'discard' | 'confirmDiscard'>
  title: string
  /** Label of the submit button: "Add expense". */
  saveLabel?: string
  /** Whether the submit button is enabled. Set it to false while the input can't be saved yet. */
  canSave?: boolean
  onClose: () => void
  size?: 'small' | 'medium' | 'large'
  columns?: 1 | 2
  /** With `buttons`, Escape and clicks on the backdrop do nothing, to protect important input. */
  closesBy?: 'anything' | 'buttons'
  /** Whether the service validates the input instead of the browser. */
  noValidate?: boolean
  /** Set this to `preventSubmitOnEnter` if only the button should submit the form. */
  onKeyDownCapture?: KeyboardEventHandler
  /** Other actions for the record, such as deleting it. They are at the other end of the footer. */
  actions?: ReactNode
  /** The fields: see `FieldGrid`. */
  children: ReactNode
}

/**
 * A dialog with the fields of a record. If there are unsaved changes, "×" asks before it closes,
 * and "Cancel" doesn't.
 */
export function EditFormDialog({
  form,
  title,
  saveLabel,
  canSave,
  onClose,
  size = 'medium',
  columns = 1,
  closesBy,
  noValidate,
  onKeyDownCapture,
  actions,
  children,
}: EditFormDialogProps) {
  return (
    <ModalDialog
      title={title}
      size={size}
      // With `form`, "×" asks about unsaved changes before it calls `onClose`.
      form={form}
      busy={form.saving}
      closesBy={closesBy}
      onClose={onClose}
    >
      <form noValidate={noValidate} onKeyDownCapture={onKeyDownCapture} onSubmit={form.submit}>
        <FieldGrid columns={columns}>{children}</FieldGrid>
        <DialogFooter>
          {actions && <div>{actions}</div>}
          <EditDialogButtons
            form={form}
            saveLabel={saveLabel}
            canSave={canSave}
            onClose={onClose}
          />
        </DialogFooter>
      </form>
    </ModalDialog>
  )
}

type EditDialogButtonsProps = Pick<FormButtonsProps, 'form' | 'saveLabel' | 'canSave'> & {
  onClose: () => void
}

/**
 * Besides the form's input, which `FormButtons` discards, "Cancel" also discards input that isn't
 * in a field yet, such as ongoing dictation. This is a component of its own, because only the
 * content of a dialog can read the dialog's context.
 */
function EditDialogButtons({ form, saveLabel, canSave, onClose }: EditDialogButtonsProps) {
  const inputTracker = use(UnsavedInputContext)
  const discardInputAndClose = () => {
    inputTracker.discardUnsaved()
    onClose()
  }
  return (
    <FormButtons
      form={form}
      saveLabel={saveLabel}
      canSave={canSave}
      onCancel={discardInputAndClose}
    />
  )
}
