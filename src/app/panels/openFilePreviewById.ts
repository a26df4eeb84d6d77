import { fetchFileMetadataBatch } from '../../chat/index.ts'
import type { App } from '../state/app.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

/** False when there is no such file. */
export async function openFilePreviewById(app: App, fileId: number): Promise<boolean> {
  const file = (await fetchFileMetadataBatch([fileId])).get(fileId)
  if (!file?.id || !app.panels.definition('file_preview')) return false
  const { id, name, type: mime, size } = file
  openPanelExclusive(app, { panel: 'file_preview', on: { file: { id, name, mime, size } } })
  return true
}
