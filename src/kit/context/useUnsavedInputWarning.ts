import { createContext, use, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { warnBeforeUnload } from './leavePage.ts'
import {
  createUnsavedInput,
  type SectionRef,
  type UnsavedInput,
  type UnsavedInputFacts,
} from './unsavedInput.ts'
import { UnsavedInputContext } from './unsavedInputContext.ts'
import type { UnsavedInputTracker } from './unsavedInputTracker.ts'

/** The section that surrounds a form. The app uses it to lead users to their unsaved input. */
export const SectionContext = createContext<SectionRef | null>(null)

/**
 * Registers unsaved input with the surrounding panel: the app then asks before the panel closes,
 * and the browser before the page unloads.
 */
export function useUnsavedInputWarning(facts: UnsavedInputFacts) {
  const panel = use(UnsavedInputContext)
  const section = use(SectionContext)
  const [input] = useState(() => createUnsavedInput())
  const [, rerender] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => input.update({ ...facts, section }))
  useLayoutEffect(() => panel.add(input), [panel, input])
  useEffect(() => warnBeforeUnload(input.isDirty), [input])
  const reportIfLostAfterFailedSave = useReportIfLostOnUnmount(input, panel)
  return {
    isDirty: input.isDirty,
    isSaving: input.isSaving,
    discard() {
      input.discard()
      rerender()
    },
    handleSaveEnd(hasSucceeded: boolean) {
      if (!hasSucceeded) reportIfLostAfterFailedSave()
      return panel.handleSaveEnd(input, hasSucceeded)
    },
    isFormOpen: () => panel.isFormOpen(input),
    confirmLeave: (onLeave: () => void, question?: string) =>
      panel.confirmLeaveForm(input, onLeave, question),
  }
}

/**
 * Finds a bug: a form with unsaved input is removed without asking the user. If this happens during
 * a save, the input is only lost if the save fails. Call the returned function in that case.
 */
function useReportIfLostOnUnmount(input: UnsavedInput, panel: UnsavedInputTracker): () => void {
  const wasRemovedDuringSave = useRef(false)
  useLayoutEffect(
    () => () => {
      if (!panel.isOpen()) return
      if (input.isLostWithForm()) reportLostInput()
      wasRemovedDuringSave.current = input.isLostIfSaveFails()
    },
    [panel, input],
  )
  return () => {
    if (wasRemovedDuringSave.current) reportLostInput()
  }
}

/** The error makes browser tests fail. */
const reportLostInput = () =>
  reportError(new Error('A form was removed without asking the user about unsaved input.'))
