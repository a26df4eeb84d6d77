import { fetchFileMetadataBatch } from '../../chat/index.ts'
import type { App } from '../state/app.ts'
import { captureNavigation } from './captureNavigation.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

/** False when there is no such file. Whoever goes elsewhere while it is looked up stays there. */
export async function openFilePreviewById(app: App, fileId: number): Promise<boolean> {
  const isStillHere = captureNavigation(app)
  const file = (await fetchFileMetadataBatch([fileId])).get(fileId)
  if (!isStillHere()) return true
  if (!file?.id) return false
  const { id, name, type: mime, size } = file
  openPanelExclusive(app, { panel: 'file_preview', target: { file: { id, name, mime, size } } })
  return true
}
