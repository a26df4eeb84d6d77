import type { ReactNode } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { Button, DialogFooter, ErrorNotices, ModalDialog } from '../../../kit/ui/index.ts'

interface DeleteDialogProps {
  title: string
  confirmLabel: string
  action: Action
  onConfirm: () => void
  onClose: () => void
  /** Text that explains what is deleted and what is kept. */
  children: ReactNode
}

/**
 * Asks for confirmation before a plan or an entry is deleted. Also shows the error if deleting
 * fails.
 */
export function DeleteConfirmationDialog(props: DeleteDialogProps) {
  const { title, confirmLabel, action, onConfirm, onClose, children } = props
  return (
    <ModalDialog title={title} backdropCloses={false} busy={action.busy} onClose={onClose}>
      {children}
      <ErrorNotices actionRunner={action} />
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        <Button tone="danger" busy={action.busy} onClick={onConfirm}>
          {action.busy ? 'Deleting…' : confirmLabel}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
