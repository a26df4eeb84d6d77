import { useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { Snapshot } from './records.ts'

/** Status and settings of the connection to the external service. Each snapshot contains them. */
export type Connection = Pick<
  Snapshot,
  | 'connected'
  | 'connection_label'
  | 'account_id'
  | 'provider_url'
  | 'settings'
  | 'synced_at'
  | 'refresh_state'
>

/**
 * Returns the connection of the selected account. While another view of this account loads, it's
 * taken from the previous view.
 */
export function useConnection(
  { data: snapshot, loading }: Pick<Loaded<Snapshot>, 'data' | 'loading'>,
  accountId: string,
): Connection | undefined {
  const [lastLoaded, setLastLoaded] = useState({ accountId, snapshot })
  // React allows conditional state changes during rendering, and renders again immediately.
  if (!loading && snapshot !== lastLoaded.snapshot) setLastLoaded({ accountId, snapshot })
  const isLoadingOtherView = loading && lastLoaded.accountId === accountId
  return isLoadingOtherView ? lastLoaded.snapshot : snapshot
}
