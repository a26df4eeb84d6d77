import { use } from 'react'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { useFailureAlertAfterLeaving } from '../../kit/data/index.ts'
import { useToast, type ShowToast } from '../../kit/ui/index.ts'

const TOAST_MS = 6500

/**
 * Returns a function that shows a toast in the Creatives panel. Long actions continue after the
 * panel was closed; their errors are then shown outside of it.
 */
export function useToastOrAlert(): ShowToast {
  const toast = useToast(TOAST_MS, 'Dismiss notification')
  const alertIfLeft = useFailureAlertAfterLeaving()
  const { pendingLeave } = use(UnsavedInputContext)
  return (message, tone, duration) => {
    if (tone === 'error' && typeof message === 'string') {
      const wasShownOutsidePanel = alertIfLeft(message)
      if (wasShownOutsidePanel) return
      // If the panel is about to close, keep it open, so that the user can read the error.
      pendingLeave.cancel()
    }
    toast(message, tone, duration)
  }
}
