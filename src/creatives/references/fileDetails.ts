import { createStore } from 'zustand/vanilla'
import type { FileRecord } from '../../files/index.ts'
import { createHttpClient, RequestError } from '../../lib/http.ts'
import { number, object, text } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'

/** The details of a stored file. */
export interface FileDetails {
  id: number
  name: string
  mime: string
  /** Size of the file in bytes. */
  size: number
  /**
   * Whether the file can be used. False while the service is checking it, and if it was rejected or
   * deleted.
   */
  available: boolean
  /** Whether the details of the file couldn't be loaded. `fileDetailsStore.reload` tries again. */
  loadFailed?: boolean
}

const UNUSABLE_STATUSES: readonly string[] = [
  'pending',
  'queued',
  'quarantined',
  'rejected',
  'infected',
  'failed',
  'error',
  'blocked',
]

/** Whether a stored file with this status can be used. */
const referenceAvailable = (status: string | null | undefined): boolean =>
  !UNUSABLE_STATUSES.includes(status ?? '')

export const getDetailsOfFileRecord = (file: FileRecord): FileDetails => ({
  id: file.id,
  name: file.title || file.name,
  mime: file.mime,
  size: file.size,
  available: referenceAvailable(file.status),
})

export const getDetailsOfBrandAsset = (asset: ResolvedBrandAsset, fileId: number): FileDetails => ({
  id: fileId,
  name: asset.title,
  mime: asset.mime ?? '',
  size: asset.size ?? 0,
  available: asset.available !== false,
})

/**
 * Stores the details of files, so that they are only loaded once, even if a file is displayed in
 * several places.
 */
export function createFileDetailsStore(
  read: (id: number) => Promise<FileDetails> = requestFileDetails,
) {
  const store = createStore<Readonly<Record<number, FileDetails>>>(() => ({}))
  const pendingLoads = new Map<number, Promise<void>>()
  /** Adds details that were already loaded elsewhere, such as those in a list of files. */
  const storeFileDetails = (details: FileDetails) => store.setState({ [details.id]: details })

  /** Loads the details of a file. If they are already loading, this waits for the same response. */
  function loadFileDetailsOrAwaitPending(id: number): Promise<void> {
    const pendingLoad =
      pendingLoads.get(id) ?? loadAndStoreFileDetails(id).finally(() => pendingLoads.delete(id))
    pendingLoads.set(id, pendingLoad)
    return pendingLoad
  }

  async function loadAndStoreFileDetails(id: number) {
    try {
      storeFileDetails(await read(id))
    } catch (failure) {
      const isGone = failure instanceof RequestError && GONE_STATUSES.includes(failure.status)
      const hasPreviousDetails = store.getState()[id] !== undefined
      // After any other error, such as a lost connection, keep the previous details.
      if (isGone || !hasPreviousDetails)
        storeFileDetails({ ...UNAVAILABLE_FILE, id, loadFailed: !isGone })
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    add: storeFileDetails,
    /** Loads the details of files that haven't been loaded yet. */
    load: (ids: readonly number[]) =>
      Promise.all(ids.filter((id) => !(id in store.getState())).map(loadFileDetailsOrAwaitPending)),
    /**
     * Reloads the details of those files that couldn't be used so far. The service may have
     * finished checking them, or the connection may be restored.
     */
    reload: (ids: readonly number[]) =>
      Promise.all(
        ids.filter((id) => !store.getState()[id]?.available).map(loadFileDetailsOrAwaitPending),
      ),
  }
}

export const fileDetailsStore = createFileDetailsStore()

/** HTTP statuses that mean that a file doesn't exist, or that the user has no access to it. */
const GONE_STATUSES = [403, 404, 410]
const UNAVAILABLE_FILE = { name: 'Unavailable reference', mime: '', size: 0, available: false }

const request = createHttpClient({ fallbackMessage: 'The file could not be read.' })
const readMetadata = object({ name: text, type: text, size: number, status: text })

async function requestFileDetails(id: number): Promise<FileDetails> {
  const { name, type, size, status } = await request(path`/api/files/${id}/metadata`, {
    read: readMetadata,
    timeoutMs: 30_000,
  })
  return { id, name, mime: type, size, available: referenceAvailable(status) }
}
