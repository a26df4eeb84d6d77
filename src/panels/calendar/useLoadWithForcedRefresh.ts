import type { QueryKey } from '@tanstack/react-query'
import { useRef } from 'react'
import { useLoad } from '../../kit/data/index.ts'

/**
 * Like `useLoad`, but also returns `reloadFresh`, which makes the service fetch the data from
 * connected calendars again. Automatic reloads never do that.
 */
export function useLoadWithForcedRefresh<Data>(
  key: QueryKey,
  load: (isFresh: boolean, signal: AbortSignal) => Promise<Data>,
  options?: Parameters<typeof useLoad>[2],
) {
  const shouldLoadFresh = useRef(false)
  const loaded = useLoad(
    key,
    (signal) => {
      const isFresh = shouldLoadFresh.current
      shouldLoadFresh.current = false
      return load(isFresh, signal)
    },
    options,
  )
  return {
    ...loaded,
    reloadFresh() {
      shouldLoadFresh.current = true
      return loaded.reload()
    },
  }
}
