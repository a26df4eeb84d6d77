import { useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { Snapshot } from './records.ts'

/**
 * Returns the data that contains the account's connection status. While another view of the same
 * account loads, this is still the data of the previous view.
 */
export function useAccountSnapshot(
  { data: snapshot, loading }: Pick<Loaded<Snapshot>, 'data' | 'loading'>,
  connection: string,
): Snapshot | undefined {
  const [lastResponse, setLastResponse] = useState({ connection, snapshot })
  if (!loading && snapshot !== lastResponse.snapshot) setLastResponse({ connection, snapshot })
  const isLoadingOtherView = loading && lastResponse.connection === connection
  return isLoadingOtherView ? lastResponse.snapshot : snapshot
}
