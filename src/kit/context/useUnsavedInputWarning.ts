import { createContext, use, useEffect, useLayoutEffect, useReducer, useState } from 'react'
import { warnBeforeUnload } from './leavePage.ts'
import { createUnsavedInput, type SectionRef, type UnsavedInputFacts } from './unsavedInput.ts'
import { UnsavedInputContext } from './unsavedInputContext.ts'
import { useReportLostInput } from './useReportLostInput.ts'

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
  const reportIfLostInFailedSave = useReportLostInput(input, panel)
  return {
    isDirty: input.isDirty,
    discard() {
      input.discard()
      rerender()
    },
    handleSaveEnd(hasSucceeded: boolean) {
      if (!hasSucceeded) reportIfLostInFailedSave()
      return panel.handleSaveEnd(input, hasSucceeded)
    },
    isFormOpen: () => panel.isFormOpen(input),
    confirmLeave: (onLeave: () => void, question?: string) =>
      panel.confirmLeave(onLeave, question, [input]),
  }
}
