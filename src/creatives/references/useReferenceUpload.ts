import type { UploadPolicy } from '../../files/index.ts'
import { useActionRunner, useRunWithAlertAfterLeaving } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import { MAX_REFERENCES } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { getUploadLimitBytes, getUploadLimitText } from './rules.ts'
import { uploadMedia, validateMediaFiles, type MediaUploadLimits } from './uploadMedia.ts'

interface ReferenceUploadOptions {
  /** Uploads can take minutes, and the props may change in the meantime. */
  getLatestProps: () => ReferenceUploaderProps
  /** The general rules for uploads. Null until they have loaded. */
  uploadPolicy: UploadPolicy | null
  showError: (message: string) => void
  clearError: () => void
  onUploaded: (fileIds: readonly number[]) => void
}

/** Uploads reference files. `isUploading` returns whether files of one kind are being uploaded. */
export function useReferenceUpload(options: ReferenceUploadOptions) {
  const { getLatestProps, uploadPolicy, showError, clearError, onUploaded } = options
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const setTabBusy = (isBusy: boolean) => getLatestProps().onBusy(isBusy)
  const showMessage = (text: string) => getLatestProps().onMessage(text)

  async function checkAndUploadFiles(kind: MediaKind, files: readonly File[]) {
    const props = getLatestProps()
    if (props.busy)
      return showError(
        'Another action is still in progress. Wait for it to finish, then select your files again.',
      )
    clearError()
    const limits = getUploadLimits(kind, props, uploadPolicy)
    try {
      await validateMediaFiles(files, limits)
    } catch (failure) {
      return showError(getErrorMessage(failure))
    }
    return uploadCheckedFiles(files, limits)
  }

  async function uploadCheckedFiles(files: readonly File[], limits: MediaUploadLimits) {
    setTabBusy(true)
    showMessage('Uploading and checking your references…')
    let ids: number[]
    try {
      const fileNames = files.map(({ name }) => name).join(', ')
      ids = await runWithAlert(fileNames, () => uploadMedia(files, limits))
    } catch (failure) {
      return showError(
        `${getErrorMessage(failure)} If processing is still underway, attach the completed upload from My Files; do not upload it twice.`,
      )
    } finally {
      setTabBusy(false)
    }
    // Changes are ignored while the tab is busy, so only add the files after that.
    onUploaded(ids)
    showMessage('References attached. Add instructions for each, then save the brief.')
  }

  return {
    startUpload: (kind: MediaKind, files: readonly File[]) =>
      void action.run(`upload ${kind}`, () => checkAndUploadFiles(kind, files)),
    isUploading: (kind: MediaKind) => action.isBusy(`upload ${kind}`),
  }
}

/** Returns the limits for uploading files of one kind as references. */
function getUploadLimits(
  kind: MediaKind,
  { references, threadId, context, policy }: ReferenceUploaderProps,
  uploadPolicy: UploadPolicy | null,
): MediaUploadLimits {
  const maxFiles = policy?.max_files
  return {
    kinds: [kind],
    // Files for 3D models don't belong to a conversation. They are only stored in My Files.
    threadId: context === 'cad' ? null : threadId,
    maxCount: (maxFiles ?? Infinity) - references.length,
    maxEachBytes: getUploadLimitBytes(kind, policy, uploadPolicy),
    limitMessage: `Use up to ${maxFiles ?? MAX_REFERENCES} references; ${kind} files must be within ${getUploadLimitText(kind, policy, uploadPolicy)}.`,
  }
}
