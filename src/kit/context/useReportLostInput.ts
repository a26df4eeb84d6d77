import { useLayoutEffect, useRef } from 'react'
import type { UnsavedInput } from './unsavedInput.ts'
import type { UnsavedInputTracker } from './unsavedInputTracker.ts'

/**
 * Reports an error if the app removes a form without asking the user about its unsaved input. The
 * error makes browser tests fail.
 *
 * If the form is removed during a save, its input is only lost if the save fails. Call the returned
 * function in that case.
 */
export function useReportLostInput(input: UnsavedInput, panel: UnsavedInputTracker): () => void {
  const wasRemovedDuringSave = useRef(false)
  useLayoutEffect(
    () => () => {
      const isKept = input.keptBy() !== undefined
      // A closed panel has already asked.
      if (!panel.isOpen() || isKept) return
      if (input.getStatus() === 'unsaved') reportLostInput()
      wasRemovedDuringSave.current = input.delaysLeaving()
    },
    [panel, input],
  )
  return () => {
    if (wasRemovedDuringSave.current) reportLostInput()
  }
}

const reportLostInput = () =>
  reportError(new Error('A form was removed without asking the user about unsaved input.'))
