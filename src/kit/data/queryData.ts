import { hashKey, isCancelledError, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { toReadableError } from '../../lib/getErrorMessage.ts'

/**
 * Function that requests data. `shown` is the data on screen when the request starts, for requests
 * that continue from it.
 */
export type Load<Data> = (signal: AbortSignal, shown: Data | undefined) => Promise<Data>

export type Update<Data> = (shown: Data) => Data

/**
 * Loaded data with its version, so that a late response never replaces newer data. A response gets
 * the version at which its request has started, and a change by `setData` gets a new one.
 */
interface VersionedData<Data> {
  /**
   * Hash of the query key that the data belongs to. It may be the previous key, whose data stays on
   * screen while the new data loads.
   */
  queryHash: string
  version: number
  data: Data
}

/** All queries share this counter, because only the order of requests and changes matters. */
let lastVersion = 0

export type QueryAccessor<Data> = ReturnType<typeof createQueryAccessor<Data>>

/** Loads and changes the data of one query key. */
export function createQueryAccessor<Data>(
  queryClient: QueryClient,
  queryKey: QueryKey,
  load: Load<Data>,
) {
  const queryHash = hashKey(queryKey)
  const exactKey = { queryKey, exact: true }
  const getCachedData = () => queryClient.getQueryData<VersionedData<Data>>(queryKey)

  /** Returns the cached data if it is newer than this version. */
  function getDataNewerThan(version: number) {
    const cached = getCachedData()
    return cached && cached.version > version ? cached : undefined
  }

  async function requestData(version: number, signal: AbortSignal): Promise<VersionedData<Data>> {
    try {
      return { queryHash, version, data: await load(signal, getCachedData()?.data) }
    } catch (failure) {
      throw toReadableError(failure)
    }
  }

  async function loadNewestData(signal: AbortSignal): Promise<VersionedData<Data>> {
    const version = ++lastVersion
    try {
      const response = await requestData(version, signal)
      return getDataNewerThan(version) ?? response
    } catch (failure) {
      // Ignore the failure if the data was updated while this request was pending.
      const newerData = getDataNewerThan(version)
      if (newerData) return newerData
      throw failure
    }
  }

  const getState = () => queryClient.getQueryState<VersionedData<Data>, Error>(queryKey)

  const reload = () =>
    refetchAgainIfOutdated(async () => {
      await queryClient.refetchQueries(exactKey)
      return getState()
    })

  return {
    queryHash,

    load: loadNewestData,

    /** Returns the cached state of the data, including the error of the last request. */
    getState,

    /** Loads the data again if it is still in the cache. */
    reload,

    /** Returns the cached data. If nothing has loaded yet, waits for the first response. */
    async waitForData(): Promise<Data> {
      const queryFn = ({ signal }: { signal: AbortSignal }) => loadNewestData(signal)
      const getCachedOrFetchedData = () => queryClient.ensureQueryData({ queryKey, queryFn })
      // Another component may have started the request, which is canceled if that component
      // unmounts. Request the data again in this case, because this caller still needs it.
      const response = await getCachedOrFetchedData().catch((failure) => {
        if (isCancelledError(failure)) return getCachedOrFetchedData()
        throw failure
      })
      return response.data
    },

    /**
     * Loads the data again without showing a loading state. Returns false if the response came too
     * late to be used.
     */
    async refreshInBackground(isStillValid = () => true): Promise<boolean> {
      const version = ++lastVersion
      const response = await requestData(version, new AbortController().signal)
      if (getDataNewerThan(version) || !isStillValid()) return false
      queryClient.setQueryData(queryKey, response)
      return true
    },

    /**
     * Changes the displayed data immediately. If a request is pending, its response may not include
     * the change, so the data is requested again.
     */
    setData(update: Update<Data>) {
      const cached = getCachedData()
      if (cached)
        queryClient.setQueryData(queryKey, {
          queryHash,
          version: ++lastVersion,
          data: update(cached.data),
        })
      if (queryClient.isFetching(exactKey) > 0) void reload()
    },
  }
}

/**
 * Reloads data and makes sure that it is current. `refetch` may return the result of a request that
 * was already pending. Its response can't include what the user has done since, so `refetch` is
 * then called again.
 */
export async function refetchAgainIfOutdated<Result extends RefetchResult | undefined>(
  refetch: () => Promise<Result>,
): Promise<Result> {
  const versionBefore = lastVersion
  const result = await refetch()
  const isOutdated = result?.data && !result.error && result.data.version <= versionBefore
  return isOutdated ? refetch() : result
}

interface RefetchResult {
  /** The loaded data. After a failure, this is the previous data. */
  data?: VersionedData<unknown> | undefined
  error?: Error | null
}
