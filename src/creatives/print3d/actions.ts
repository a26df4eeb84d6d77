import { getUploadPolicy, uploadToMyFiles, validateUploadFiles } from '../../files/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { parseJsonObjectOrNull } from '../../lib/read.ts'
import { canFailedRequestStillComplete } from '../../lib/retryIds.ts'
import { normalizeCadDocument, type Prototype } from './prototype.ts'
import { loadPrototypeFromBackup, importStored3dModel, NO_BACKUP } from './requests.ts'

const MODEL_FILE = /\.(stl|zip)$/i
const MAX_MODEL_BYTES = 25 * 1024 ** 2
const MAX_BACKUP_BYTES = 1024 ** 2

/** The models in an imported archive. The user has to choose one of them. */
export interface ModelChoice {
  file: number
  models: readonly { entry: string; size: number }[]
}

export interface ImportedPrototype {
  prototype: Prototype
  /** Whether it was imported from a 3D model. Otherwise, from a backup. */
  isModel: boolean
}

export type ImportResult = ImportedPrototype | ModelChoice

/**
 * Imports a file from the user's device: a 3D model, an archive of models, or a backup of a
 * prototype.
 */
export async function importPrototypeFromDevice(file: File): Promise<ImportResult> {
  if (!MODEL_FILE.test(file.name)) {
    if (file.size > MAX_BACKUP_BYTES)
      throw new Error(
        'Prototype settings backups support up to 1 MB. Upload an STL for model geometry.',
      )
    const backup = parseJsonObjectOrNull(await file.text())
    if (!backup) throw new Error(NO_BACKUP)
    return { prototype: await loadPrototypeFromBackup(backup), isModel: false }
  }
  const policy = await getUploadPolicy('file_library')
  const { errors } = validateUploadFiles([file], policy, [], ['stl', 'zip'])
  if (errors.length > 0 || file.size > MAX_MODEL_BYTES)
    throw new Error(errors.join(' ') || 'Choose a model up to 25 MB.')
  const [stored] = await uploadToMyFiles([file])
  return importPrototypeFromStoredFile(stored?.id ?? 0)
}

export async function importPrototypeFromStoredFile(
  fileId: number,
  archiveEntry?: string,
): Promise<ImportResult> {
  const { models, document } = await importStored3dModel(fileId, archiveEntry)
  if (models) return { file: fileId, models }
  return { prototype: normalizeCadDocument(await loadPrototypeFromBackup(document)), isModel: true }
}

/**
 * Waits for the response to a request. If the response is lost, adds advice on how to retry to the
 * error message.
 */
export async function appendAdviceToLostResponseError<Answer>(
  work: Promise<Answer>,
  advice: string,
): Promise<Answer> {
  try {
    return await work
  } catch (failure) {
    throw canFailedRequestStillComplete(failure)
      ? new Error(`${getErrorMessage(failure)} ${advice}`)
      : failure
  }
}
