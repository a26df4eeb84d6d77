import { useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { Snapshot } from './records.ts'

/**
 * Returns the data that contains the account's connection status. While another view of the same
 * account loads, this is still the data of the previous view.
 */
export function useAccountSnapshot(
  { data: snapshot, loading }: Pick<Loaded<Snapshot>, 'data' | 'loading'>,
  accountId: string,
): Snapshot | undefined {
  const [lastLoaded, setLastLoaded] = useState({ accountId, snapshot })
  // React allows conditional state changes during rendering, and renders again immediately.
  if (!loading && snapshot !== lastLoaded.snapshot) setLastLoaded({ accountId, snapshot })
  const isLoadingOtherView = loading && lastLoaded.accountId === accountId
  return isLoadingOtherView ? lastLoaded.snapshot : snapshot
}
