import { fetchFileMetadataBatch } from '../../chat/index.ts'
import type { App } from '../state/app.ts'
import { createStillHereCheck } from './createStillHereCheck.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

/**
 * Opens the preview of a file, unless the user navigates elsewhere while the file is being looked
 * up. Returns false if the file doesn't exist.
 */
export async function openFilePreviewById(app: App, fileId: number): Promise<boolean> {
  const isStillHere = createStillHereCheck(app)
  const fileMetadata = (await fetchFileMetadataBatch([fileId])).get(fileId)
  if (!isStillHere()) return true
  if (!fileMetadata?.id) return false
  const { id, name, type: mime, size } = fileMetadata
  openPanelExclusive(app, { panel: 'file_preview', target: { file: { id, name, mime, size } } })
  return true
}
