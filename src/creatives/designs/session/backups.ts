import { uploadToMyFiles } from '../../../files/index.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { EDITOR_VERSION } from '../../api.ts'
import { readSaveResponse } from './designRequests.ts'
import { writeOnce } from '../../writes.ts'
import { runExclusive } from './runExclusive.ts'

const MAX_BYTES = 25 * 1024 * 1024

/**
 * Creates a new design from a backup file. Unsaved changes to the open design must be saved or
 * discarded first.
 */
export async function restoreDesignBackup(studio: StudioCore, file: File): Promise<boolean> {
  const { design, toast } = studio
  if (studio.isBusy()) return false
  if (file.size > MAX_BYTES) {
    toast('Choose a backup up to 25 MB.', 'error')
    return false
  }
  const openBackupAsNewDesign = async (hasUserLeft: () => boolean) => {
    const creatingDesign = createDesignFromBackup(file)
    toast('Restoring your backup…', 'info', creatingDesign)
    const { design: newDesign } = await creatingDesign
    if (hasUserLeft()) return false
    design.open({ saved: newDesign })
    studio.showTab('Designs')
    toast('Backup restored as a new private design.')
    return true
  }
  return runExclusive(studio, openBackupAsNewDesign, { locksDesign: true })
}

async function createDesignFromBackup(file: File) {
  const content = await (isJsonBackup(file) ? readJsonBackup(file) : uploadBackup(file))
  return writeOnce.create({
    path: 'designs',
    takesLong: true,
    body: { ...content, editor_version: EDITOR_VERSION },
    identity: ['backup', file.name, file.size, file.lastModified],
    read: readSaveResponse,
  })
}

/** Old backups only contain the document, as JSON. New ones also contain its artwork. */
const isJsonBackup = (file: File) => !/\.qvdesign$/i.test(file.name)

const readJsonBackup = async (file: File) => ({
  document: JSON.parse(await file.text()) as unknown,
})

async function uploadBackup(file: File) {
  const [uploadedFile] = await uploadToMyFiles([file])
  return { backup_file_id: uploadedFile!.id }
}
