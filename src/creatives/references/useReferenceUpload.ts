import type { UploadPolicy } from '../../files/index.ts'
import { useActionRunner, useRunWithAlertAfterLeaving } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import type { ReferenceEditor } from './createReferenceEditor.ts'
import { MAX_REFERENCES, type ReferencePolicy } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { toMegabytes } from './rules.ts'
import { uploadMedia, validateMediaFiles, type MediaUpload } from './uploadMedia.ts'

interface ReferenceUploadOptions {
  /** For code that runs after a click, because uploads can take minutes. */
  getLatestProps: () => ReferenceUploaderProps
  /** The rules for references, and the general ones for uploads. Null until they have loaded. */
  policy: ReferencePolicy | null
  uploadPolicy: UploadPolicy | null
  editor: ReferenceEditor
  showError: (reason: string) => void
  clearError: () => void
}

/** Returns functions that upload files and add them to the references. */
export function useReferenceUpload(options: ReferenceUploadOptions) {
  const { getLatestProps, policy, uploadPolicy, editor, showError, clearError } = options
  // Shows which upload button is busy. `onBusy` blocks the rest of the tab during an upload.
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()

  function getUploadLimitText(kind: MediaKind): string {
    const limitBytes = getUploadLimitBytes(kind, policy, uploadPolicy)
    return limitBytes ? `${toMegabytes(limitBytes)} MB each` : 'Checking upload limits…'
  }

  function getMediaUpload(kind: MediaKind): MediaUpload {
    const { references, threadId, context } = getLatestProps()
    const maxFiles = policy?.max_files
    return {
      kinds: [kind],
      // Files for 3D models don't belong to a conversation. They are only stored in My Files.
      threadId: context === 'cad' ? null : threadId,
      room: (maxFiles ?? Infinity) - references.length,
      maxEachBytes: getUploadLimitBytes(kind, policy, uploadPolicy),
      refusal: `Use up to ${maxFiles ?? MAX_REFERENCES} references; ${kind} files must be within ${getUploadLimitText(kind)}.`,
    }
  }

  async function checkAndUploadFiles(kind: MediaKind, files: readonly File[]) {
    if (getLatestProps().busy)
      return showError(
        'Another action is still in progress. Wait for it to finish, then select your files again.',
      )
    const mediaUpload = getMediaUpload(kind)
    clearError()
    try {
      await validateMediaFiles(files, mediaUpload)
    } catch (failure) {
      return showError(getErrorMessage(failure))
    }
    return uploadAndAttachFiles(files, mediaUpload)
  }

  async function uploadAndAttachFiles(files: readonly File[], mediaUpload: MediaUpload) {
    const { onBusy, onMessage } = getLatestProps()
    onBusy(true)
    onMessage('Uploading and checking your references…')
    let ids: number[]
    try {
      const fileNames = files.map(({ name }) => name).join(', ')
      ids = await runWithAlert(fileNames, () => uploadMedia(files, mediaUpload))
    } catch (failure) {
      return showError(
        `${getErrorMessage(failure)} If processing is still underway, attach the completed upload from My Files; do not upload it twice.`,
      )
    } finally {
      getLatestProps().onBusy(false)
    }
    // Changes are ignored while an action is running, so only add the files after the upload has
    // ended.
    editor.add(ids)
    getLatestProps().onMessage(
      'References attached. Add instructions for each, then save the brief.',
    )
  }

  return {
    getUploadLimitText,
    upload: (kind: MediaKind, files: readonly File[]) =>
      void action.run(`upload ${kind}`, () => checkAndUploadFiles(kind, files)),
    isUploading: (kind: MediaKind) => action.isBusy(`upload ${kind}`),
  }
}

/**
 * Returns the maximum size of an uploaded file: the limit for references or the general upload
 * limit, whichever is lower. 0 until both have loaded.
 */
function getUploadLimitBytes(
  kind: MediaKind,
  policy: ReferencePolicy | null,
  uploadPolicy: UploadPolicy | null,
): number {
  if (!policy || !uploadPolicy) return 0
  return Math.min(policy.limits[kind] ?? Infinity, uploadPolicy.limits.max_each_bytes)
}
