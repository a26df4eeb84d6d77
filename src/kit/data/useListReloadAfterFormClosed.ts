import { useRef } from 'react'
import { reloadShownLists } from './shownLists.ts'

/**
 * If someone else has deleted the record, the lists have to reload. They only do so once the form is
 * closed, because it is displayed in a list and would disappear with its unsaved input.
 */
export function useListReloadAfterFormClosed(isFormOpen: () => boolean) {
  const isReloadDelayed = useRef(false)
  return {
    handleRecordNotFound() {
      isReloadDelayed.current = isFormOpen()
      return isReloadDelayed.current ? undefined : reloadShownLists()
    },
    handleFormClosed() {
      // The list that contained the deleted record is only displayed after the form has been
      // removed, so wait for the next microtask before reloading it.
      if (isReloadDelayed.current) queueMicrotask(() => void reloadShownLists())
      isReloadDelayed.current = false
    },
  }
}
