import type { ReactNode } from 'react'
import { createStore } from 'zustand/vanilla'

export type NoticeTone = 'info' | 'success' | 'warning' | 'error'

/** A short message about the result of an action. */
export interface Toast {
  id: number
  /** When it was shown, in milliseconds since the page was loaded. */
  shownAt: number
  text: ReactNode
  tone: NoticeTone
  /**
   * Duration in milliseconds. `until-dismissed` stays until the user dismisses it. `screen-reader`
   * is only announced by screen readers, for changes that everyone else can see.
   */
  duration: number | 'until-dismissed' | 'screen-reader'
  dismissLabel: string
}

interface State {
  toasts: readonly Toast[]
  /** Panels and dialogs that can show toasts, the topmost last. */
  areas: readonly object[]
}

/**
 * Screen readers may not have announced a toast yet that is newer than this, in milliseconds,
 * because a form is closing or a panel is still opening. Such toasts are kept, so that they are
 * announced afterwards.
 */
const UNANNOUNCED_MS = 1000

/** The toasts of one panel: the latest one, and all that stay until they are dismissed. */
export function createToastStore() {
  const store = createStore<State>(() => ({ toasts: [], areas: [] }))
  let lastId = 0
  /**
   * Changes the areas that can show toasts. Also removes toasts that a screen reader has already
   * announced. Otherwise, it would announce them again in the next area, such as a dialog that
   * opens.
   */
  const updateAreasAndRemoveExpiredToasts = (
    change: (areas: readonly object[]) => readonly object[],
  ) =>
    store.setState(({ toasts, areas }) => ({
      toasts: toasts.filter(
        ({ duration, shownAt }) =>
          duration !== 'screen-reader' || performance.now() - shownAt < UNANNOUNCED_MS,
      ),
      areas: change(areas),
    }))
  return {
    store,
    /** Number of toasts shown so far. */
    count: () => lastId,
    show(toast: Omit<Toast, 'id' | 'shownAt'>): Toast {
      const next = { ...toast, id: ++lastId, shownAt: performance.now() }
      /**
       * Whether an earlier toast stays when the next one is shown. A toast that is only announced
       * by screen readers doesn't replace a visible one.
       */
      const shouldKeepToast = ({ duration }: Toast) =>
        duration === 'until-dismissed' ||
        (next.duration === 'screen-reader' && duration !== 'screen-reader')
      store.setState(({ toasts }) => ({
        toasts: [
          ...toasts.filter((each) => shouldKeepToast(each) && each.text !== next.text),
          next,
        ],
      }))
      return next
    },
    dismiss: (dismissed: readonly Toast[]) =>
      store.setState(({ toasts }) => ({
        toasts: toasts.filter((each) => !dismissed.includes(each)),
      })),
    addArea(area: object) {
      updateAreasAndRemoveExpiredToasts((areas) => [...areas, area])
      return () =>
        updateAreasAndRemoveExpiredToasts((areas) => areas.filter((each) => each !== area))
    },
  }
}
