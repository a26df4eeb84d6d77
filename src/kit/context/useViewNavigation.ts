import { useLayoutEffect, useRef, useState } from 'react'
import { useUnsavedInputTracker } from './useUnsavedInputTracker.ts'

/**
 * Shows one view of a panel at a time, such as its list, a form or a record:
 *
 *     const { view, show, leave, inputTracker } = useViewNavigation<View>({ at: 'list' })
 *
 * Call `show` when the user navigates: it waits for pending saves within
 * `<UnsavedInputContext value={inputTracker}>` and asks about unsaved input there. Its second argument runs
 * when the view changes. Call `leave` after a response, for example when a form was saved or a
 * record deleted: it asks nothing, and does nothing if the user has already switched to another
 * view.
 */
export function useViewNavigation<View>(
  initialView: View | (() => View),
  unsavedInputPrompt?: string,
) {
  const [view, setView] = useState(initialView)
  const inputTracker = useUnsavedInputTracker()
  const latest = useRef(view)
  useLayoutEffect(() => {
    latest.current = view
  })
  return {
    view,
    inputTracker,
    show(next: View, onShown?: () => void): void {
      const showNextView = () => {
        setView(() => next)
        onShown?.()
      }
      if (next === view) showNextView()
      else inputTracker.confirmLeave(showNextView, unsavedInputPrompt)
    },
    leave(next: View): void {
      if (latest.current !== view) return
      // Discard the view's input without asking, because its record was saved, deleted or
      // abandoned.
      inputTracker.discardUnsaved()
      setView(() => next)
    },
  }
}
