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
  const openBackupAsNewDesign = async (isCurrent: () => boolean) => {
    const restoring = readOrUploadBackup(file).then((content) =>
      writeOnce.create({
        path: 'designs',
        takesLong: true,
        body: { ...content, editor_version: EDITOR_VERSION },
        about: ['backup', file.name, file.size, file.lastModified],
        read: readSaveResponse,
      }),
    )
    toast('Restoring your backup…', 'info', restoring)
    const answer = await restoring
    if (!isCurrent()) return
    design.open({ saved: answer.design })
    studio.showTab('Designs')
    toast('Backup restored as a new private design.')
  }
  return runExclusive(studio, openBackupAsNewDesign, { replaces: true })
}

async function readOrUploadBackup(file: File): Promise<object> {
  if (!/\.qvdesign$/i.test(file.name)) return { document: JSON.parse(await file.text()) as unknown }
  const [stored] = await uploadToMyFiles([file])
  return { backup_file_id: stored!.id }
}
