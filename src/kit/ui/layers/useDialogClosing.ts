import { useEffect, useState } from 'react'
import { CAN_LEAVE_AFTER_MS } from '../../context/pendingLeave.ts'
import type { UnsavedInputTracker } from '../../context/unsavedInputTracker.ts'
import type { Form } from '../../data/form.ts'

interface DialogClosingOptions {
  form: Pick<Form<object>, 'dirty' | 'discard' | 'confirmDiscard'> | undefined
  inputTracker: UnsavedInputTracker
  isSaving: boolean
  onClose: () => void
}

/**
 * Closes a dialog after asking about unsaved changes. While the dialog is saving, it has to stay open
 * at first. After a few seconds, the user can leave without waiting for the response.
 */
export function useDialogClosing({ form, inputTracker, isSaving, onClose }: DialogClosingOptions) {
  const [leaveState, setLeaveState] = useLeaveStateWhileSaving(isSaving)

  const confirmDiscardAndClose = () => {
    const discardAndClose = () => {
      form?.discard()
      onClose()
    }
    if (form?.dirty && !inputTracker.hasUnsavedInput())
      form.confirmDiscard(discardAndClose, DISCARD)
    else inputTracker.confirmLeave(discardAndClose, DISCARD)
  }
  const leaveWithoutWaiting = () => {
    confirmDiscardAndClose()
    // Otherwise, the dialog would stay open until the running save has finished.
    inputTracker.pendingLeave.leaveNow()
  }
  return {
    isBlocked: leaveState === 'blocked',
    handleClose: () =>
      leaveState === 'closable' ? confirmDiscardAndClose() : setLeaveState('confirming'),
    /** Undefined until the user has tried to close the dialog while it is saving. */
    leaveWithoutWaiting: leaveState === 'confirming' ? leaveWithoutWaiting : undefined,
  }
}

const DISCARD = 'Discard unsaved changes?'

/**
 * Whether the user can close the dialog. While it is saving, it has to stay open at first
 * ('blocked'). After a few seconds, the close button works again ('canLeave') and offers to leave
 * without waiting ('confirming').
 */
type LeaveState = 'closable' | 'blocked' | 'canLeave' | 'confirming'

function useLeaveStateWhileSaving(isSaving: boolean) {
  const [leaveState, setLeaveState] = useState<LeaveState>('blocked')
  useEffect(() => {
    if (!isSaving) return undefined
    const timer = setTimeout(() => setLeaveState('canLeave'), CAN_LEAVE_AFTER_MS)
    return () => {
      clearTimeout(timer)
      setLeaveState('blocked')
    }
  }, [isSaving])
  return [isSaving ? leaveState : 'closable', setLeaveState] as const
}
