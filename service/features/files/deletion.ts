import { randomUUID } from 'node:crypto'
import { refuse, type World } from '../../world/world.ts'
import files, { type StoredFile } from './files.ts'

/**
 * Endpoints for deleting files. The app first requests a review, which lists where a file is used.
 * If the file can be deleted, the review contains a token that the deletion request has to include.
 */
export default function fileDeletion(world: World) {
  const storedFiles = world.use(files)
  const confirmations = new Map<number, string>()

  const checkFileDeletionAndIssueToken = (file: StoredFile) => {
    const can_delete = file.inUse.length === 0
    const confirmation = can_delete ? randomUUID() : null
    if (confirmation) confirmations.set(file.id, confirmation)
    return {
      id: file.id,
      name: file.title || file.content.name,
      size: file.content.size,
      can_delete,
      warnings: file.mentions,
      blocked: file.inUse,
      confirmation,
    }
  }

  world.on('POST /api/files/deletion-review', ({ json }) => {
    const { ids } = json<{ ids: number[] }>()
    if (!Array.isArray(ids) || ids.length === 0 || ids.length > 100)
      throw refuse(422, 'Choose between 1 and 100 files.')
    const found = ids.flatMap((id) => storedFiles.find(id) ?? [])
    return {
      files: found.map(checkFileDeletionAndIssueToken),
      unavailable_count: ids.length - found.length,
    }
  })
  world.on('DELETE /api/files/:id', ({ params, json }) => {
    const { id } = storedFiles.get(params.id)
    const { confirmation } = json()
    if (!confirmation || confirmation !== confirmations.get(id))
      throw refuse(409, 'Review the deletion of this file once more.')
    confirmations.delete(id)
    storedFiles.remove(id)
  })
}
