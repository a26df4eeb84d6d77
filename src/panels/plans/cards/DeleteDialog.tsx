import type { ReactNode } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { Button, DialogFooter, Failures, ModalDialog } from '../../../kit/ui/index.ts'

interface DeleteDialogProps {
  title: string
  /** What its button says. */
  confirm: string
  action: Action
  onConfirm: () => void
  onClose: () => void
  /** What goes, and what stays. */
  children: ReactNode
}

/** Asks before something of a plan goes; a refusal stands there too. */
export function DeleteDialog(props: DeleteDialogProps) {
  const { title, confirm, action, onConfirm, onClose, children } = props
  return (
    <ModalDialog title={title} backdropCloses={false} busy={action.busy} onClose={onClose}>
      {children}
      <Failures action={action} />
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        <Button tone="danger" busy={action.busy} onClick={onConfirm}>
          {action.busy ? 'Deleting…' : confirm}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
