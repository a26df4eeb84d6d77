import {
  parseNumericId,
  isObjectWithFields,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import type { FileMetadata } from '../records.ts'
import { sendRequest } from '../service.ts'

const metadataCache = new Map<number, FileMetadata>()

/** Returns names, types and previews of stored files. Each file is requested once per page load. */
export async function fetchFileMetadataBatch(
  ids: readonly number[],
): Promise<Map<number, FileMetadata>> {
  const missing = [...new Set(ids)].filter((id) => !metadataCache.has(id))
  if (missing.length > 0) await queueFileMetadataRequest(missing)
  return new Map(ids.flatMap((id) => (metadataCache.has(id) ? [[id, metadataCache.get(id)!]] : [])))
}

const queuedIds = new Set<number>()
let pendingRequest: Promise<void> | null = null

/**
 * Combines requests: each link in an answer looks up its own file, but all that render together
 * share one request.
 */
function queueFileMetadataRequest(ids: number[]): Promise<void> {
  for (const id of ids) queuedIds.add(id)
  pendingRequest ??= Promise.resolve().then(() => {
    const requestedIds = [...queuedIds]
    queuedIds.clear()
    pendingRequest = null
    return loadFileMetadataIntoCache(requestedIds)
  })
  return pendingRequest
}

async function loadFileMetadataIntoCache(ids: number[]): Promise<void> {
  try {
    const { files } = await sendRequest('/api/files/batch-metadata', {
      method: 'POST',
      json: { ids },
      timeoutMs: 10_000,
    })
    for (const [id, file] of Object.entries(isObjectWithFields(files) ? files : {}))
      if (isObjectWithFields(file)) metadataCache.set(Number(id), readFileMetadata({ ...file, id }))
  } catch (error) {
    console.warn('[FETCH_META] Error:', error)
  }
}

export const readFileMetadata = ({ id, name, type, size, previewUrl }: Fields): FileMetadata => ({
  ...(parseNumericId(id) && { id: Number(id) }),
  name: toTextOrEmpty(name),
  type: toTextOrEmpty(type),
  size: Number(size) || 0,
  ...(typeof previewUrl === 'string' && { previewUrl }),
})
