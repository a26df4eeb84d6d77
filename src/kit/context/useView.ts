import { useLayoutEffect, useRef, useState } from 'react'
import { useTypedPart } from './useTypedPart.ts'

/**
 * Of a panel's list, forms and records one is open at a time:
 *
 *     const { view, show, leave, typed } = useView<View>({ at: 'list' })
 *
 * `show` is the user's way: it waits for what is being saved within `<TypedTextsContext value={typed}>`,
 * and asks about what is typed there; what else follows from going there is its second argument.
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
    show(next: View, then?: () => void): void {
      const go = () => {
        setView(() => next)
        then?.()
      }
      if (next === view) go()
      else typed.confirmLeave(go, question)
    },
    leave(next: View): void {
      if (latest.current !== view) return
      // It was about something that is saved, deleted or given up.
      typed.discard()
      setView(() => next)
    },
  }
}
