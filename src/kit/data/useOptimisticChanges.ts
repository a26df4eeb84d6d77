import { use, useEffect, useRef, useState } from 'react'
import { UnsavedInputContext } from '../context/unsavedInputContext.ts'
import type { QueryAccessor, Update } from './queryData.ts'
import { saveInBackground } from './saveInBackground.ts'

export interface OptimisticSave<Data> {
  /** Changes the displayed data immediately, and the loaded data once the change is saved. */
  update: Update<Data>
  save: () => Promise<unknown>
  /** Title of the record, for the alert if saving fails after the user has left the view. */
  recordTitle?: string | undefined
}

/**
 * A change that is displayed before it is saved. It only applies to the data of the query with this
 * `queryHash`.
 */
interface OptimisticChange<Data> {
  queryHash: string
  update: Update<Data>
}

/** Holds the changes to the data of `useLoad` that are displayed, but not saved yet. */
export function useOptimisticChanges<Data>(queryData: QueryAccessor<Data>) {
  const [optimisticChanges, setOptimisticChanges] = useState<readonly OptimisticChange<Data>[]>([])
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())
  const inputTracker = use(UnsavedInputContext)
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => void (isMounted.current = false)
  }, [])

  return {
    applyOptimisticChanges: (loaded: { queryHash: string; data: Data }): Data =>
      optimisticChanges
        .filter(({ queryHash }) => queryHash === loaded.queryHash)
        .reduce((data, { update }) => update(data), loaded.data),

    async changeOptimistically({ update, save, recordTitle }: OptimisticSave<Data>): Promise<void> {
      const change = { queryHash: queryData.queryHash, update }
      setOptimisticChanges((changes) => [...changes, change])
      // Save the changes one at a time and in order, so that the last one wins.
      const saved = lastSave.current.then(save)
      lastSave.current = saved.catch(() => {})
      try {
        await saveInBackground({
          inputTracker,
          isViewMounted: () => isMounted.current,
          save: () => saved,
          recordTitle,
        })
        queryData.setData(update)
      } catch (failure) {
        await queryData.reload()
        throw failure
      } finally {
        setOptimisticChanges((changes) => changes.filter((other) => other !== change))
      }
    },
  }
}
