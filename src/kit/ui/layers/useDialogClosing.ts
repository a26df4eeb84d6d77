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
  const [saveState, setSaveState] = useSaveState(isSaving)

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
    // This waits for the running save before it closes the dialog, and `leaveNow` ends the waiting.
    confirmDiscardAndClose()
    inputTracker.pendingLeave.leaveNow()
  }
  return {
    isBlocked: saveState === 'saving',
    handleClose: () =>
      saveState === 'idle' ? confirmDiscardAndClose() : setSaveState('offersToLeave'),
    /** Undefined until the user has tried to close the dialog while it is saving. */
    leaveWithoutWaiting: saveState === 'offersToLeave' ? leaveWithoutWaiting : undefined,
  }
}

const DISCARD = 'Discard unsaved changes?'

/**
 * What a click on the dialog's close button does:
 *
 *     'idle'              closes the dialog
 *     'saving'            nothing, because the button is disabled
 *     'savingSlowly'      offers to leave without waiting
 *     'offersToLeave'     nothing more
 */
type SaveState = 'idle' | 'saving' | 'savingSlowly' | 'offersToLeave'

function useSaveState(isSaving: boolean) {
  const [stateWhileSaving, setStateWhileSaving] = useState<SaveState>('saving')
  useEffect(() => {
    if (!isSaving) return undefined
    const timer = setTimeout(() => setStateWhileSaving('savingSlowly'), CAN_LEAVE_AFTER_MS)
    return () => {
      clearTimeout(timer)
      setStateWhileSaving('saving')
    }
  }, [isSaving])
  return [isSaving ? stateWhileSaving : 'idle', setStateWhileSaving] as const
}
