import { useLayoutEffect, useRef, useState } from 'react'
import { useTypedPart } from './useTypedPart.ts'

/**
 * Of a panel's list, forms and records one is open at a time:
 *
 *     const { view, show, leave, typed } = useView<View>({ at: 'list' }, LEAVE_QUESTION)
 *
 * `show` is the user's way: it asks about what is typed within `<TypedTextsContext value={typed}>`.
 * What follows from an answer, such as the way back from a form that is saved or from a record that is
 * deleted, is `leave`: it leads on only from what was open when it was made, and asks nothing.
 */
export function useView<View>(first: View | (() => View), question?: string) {
  const [view, setView] = useState(first)
  const typed = useTypedPart()
  const latest = useRef(view)
  useLayoutEffect(() => {
    latest.current = view
  })
  return {
    view,
    typed,
    /** Tells whether the user has gone there. */
    show(next: View): boolean {
      if (next !== view && !typed.mayLeave(question)) return false
      setView(() => next)
      return true
    },
    leave(next: View): void {
      if (latest.current !== view) return
      // It was about something that is saved, deleted or given up.
      typed.giveUp()
      setView(() => next)
    },
  }
}
