import { createContext, use, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { warnBeforeUnload } from './leavePage.ts'
import { createUnsavedInputState, type SectionRef, type UnsavedInputFacts } from './unsavedInput.ts'
import { UnsavedInputContext } from './unsavedInputContext.ts'

/** The section that surrounds a form. The app uses it to lead users to their unsaved input. */
export const SectionContext = createContext<SectionRef | null>(null)

/**
 * Registers unsaved input with the surrounding panel: the app then asks before the panel closes,
 * and the browser before the page unloads.
 */
export function useUnsavedInputWarning(facts: UnsavedInputFacts) {
  const panel = use(UnsavedInputContext)
  const section = use(SectionContext)
  const [input] = useState(() => createUnsavedInputState())
  const [, rerender] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => input.update({ ...facts, section }))
  useLayoutEffect(() => panel.add(input), [panel, input])
  useEffect(() => warnBeforeUnload(input.isDirty), [input])
  /** Set when the form is unmounted, which can happen during its save. */
  const isLostIfSaveFails = useRef(false)
  useLayoutEffect(
    () => () => {
      if (!panel.isOpen()) return
      if (input.isLostWithForm()) reportLostInput()
      isLostIfSaveFails.current = input.isLostIfSaveFails()
    },
    [panel, input],
  )
  return {
    isDirty: input.isDirty,
    isSaving: input.isSaving,
    discard() {
      input.discard()
      rerender()
    },
    handleSaveEnd(hasSucceeded: boolean) {
      if (isLostIfSaveFails.current && !hasSucceeded) reportLostInput()
      return panel.handleSaveEnd(input, hasSucceeded)
    },
    isFormOpen: () => panel.isFormOpen(input),
    confirmLeave: (onLeave: () => void, question?: string) =>
      panel.confirmLeaveForm(input, onLeave, question),
  }
}

/**
 * Reports a bug: a form with unsaved input was removed without asking the user. The error makes
 * browser tests fail.
 */
const reportLostInput = () =>
  reportError(new Error('A form was removed without asking the user about unsaved input.'))
