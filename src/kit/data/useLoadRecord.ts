import type { QueryKey } from '@tanstack/react-query'
import { RequestError } from '../../lib/http.ts'
import { LOST_STATUSES, useLoad, type Loaded, type LoadOptions } from './useLoad.ts'

/**
 * Loads a single record: `useLoadRecord(['contact', id], (signal) => loadContact(id, signal))`. Unlike
 * `useLoad`, it removes the displayed data if the service responds that the record was deleted or
 * that the user no longer has access to it. `lostStatuses` lists the HTTP statuses that mean this.
 */
export function useLoadRecord<Data>(
  key: QueryKey,
  load: (signal: AbortSignal) => Promise<Data>,
  { lostStatuses = LOST_STATUSES, ...options }: RecordOptions = {},
): LoadedRecord<Data> {
  const loaded = useLoad<Found<Data>>(
    key,
    async (signal) => catchMissingRecordError(load(signal), lostStatuses),
    options,
  )
  return {
    ...loaded,
    data: loaded.data?.record,
    isLost: loaded.data?.lostMessage !== undefined,
    error: loaded.error ?? loaded.data?.lostMessage ?? null,
    async waitForData() {
      const { record, lostMessage } = await loaded.waitForData()
      if (record === undefined) throw new Error(lostMessage)
      return record
    },
    setData: (update) => loaded.setData(applyToRecord(update)),
    changeOptimistically: (change) =>
      loaded.changeOptimistically({ ...change, update: applyToRecord(change.update) }),
  }
}

export interface LoadedRecord<Data> extends Loaded<Data> {
  /** Whether the record was deleted, or the user no longer has access to it. */
  isLost: boolean
}

interface RecordOptions extends LoadOptions {
  lostStatuses?: readonly number[]
}

interface Found<Data> {
  record?: Data
  /**
   * The service's error message, if the record was deleted or the user no longer has access to it.
   */
  lostMessage?: string
}

async function catchMissingRecordError<Data>(
  loading: Promise<Data>,
  lostStatuses: readonly number[],
): Promise<Found<Data>> {
  try {
    return { record: await loading }
  } catch (failure) {
    const isLost = failure instanceof RequestError && lostStatuses.includes(failure.status)
    if (!isLost) throw failure
    return { lostMessage: failure.message }
  }
}

const applyToRecord =
  <Data>(update: (record: Data) => Data) =>
  (found: Found<Data>): Found<Data> =>
    found.record === undefined ? found : { record: update(found.record) }
