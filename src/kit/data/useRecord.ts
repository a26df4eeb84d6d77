import type { QueryKey } from '@tanstack/react-query'
import { RequestError } from '../../lib/http.ts'
import { LOST, useLoad, type Loaded, type LoadOptions } from './useLoad.ts'

/**
 * One record of many: `useRecord(['contact', id], (signal) => loadContact(id, signal))`. It is a
 * `useLoad` that lets go of what it shows once the service says that the record is gone, or no longer
 * the user's to see; `lostAfter` names the answers that say so.
 */
export function useRecord<Data>(
  key: QueryKey,
  load: (signal: AbortSignal) => Promise<Data>,
  { lostAfter = LOST, ...options }: RecordOptions = {},
): LoadedRecord<Data> {
  const found = useLoad<Found<Data>>(
    key,
    async (signal) => findOut(load(signal), lostAfter),
    options,
  )
  return {
    ...found,
    data: found.data?.record,
    isLost: found.data?.lost !== undefined,
    error: found.error ?? found.data?.lost ?? null,
    async current() {
      const { record, lost } = await found.current()
      if (record === undefined) throw new Error(lost)
      return record
    },
    change: (update) => found.change(within(update)),
    changeOptimistically: (save, update, record) =>
      found.changeOptimistically(save, within(update), record),
  }
}

export interface LoadedRecord<Data> extends Loaded<Data> {
  /** It is gone, or no longer the user's to see. */
  isLost: boolean
}

interface RecordOptions extends LoadOptions {
  lostAfter?: readonly number[]
}

interface Found<Data> {
  record?: Data
  /** Why there is none. */
  lost?: string
}

async function findOut<Data>(
  loading: Promise<Data>,
  lostAfter: readonly number[],
): Promise<Found<Data>> {
  try {
    return { record: await loading }
  } catch (failure) {
    const isLost = failure instanceof RequestError && lostAfter.includes(failure.status)
    if (!isLost) throw failure
    return { lost: failure.message }
  }
}

const within =
  <Data>(update: (record: Data) => Data) =>
  (found: Found<Data>): Found<Data> =>
    found.record === undefined ? found : { record: update(found.record) }
