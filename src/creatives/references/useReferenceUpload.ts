import type { UploadPolicy } from '../../files/index.ts'
import {
  useActionRunner,
  useRunWithAlertAfterLeaving,
  useStableCallback,
} from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import { MAX_REFERENCES } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { toMegabytes } from './rules.ts'
import { uploadMedia, validateMediaFiles } from './uploadMedia.ts'
import type { ReferenceEditor } from './useReferenceActions.ts'

interface UploadCallbacks {
  editor: ReferenceEditor
  showError: (reason: string) => void
  clearError: () => void
}

/** Returns functions that upload files and add them to the references. */
export function useReferenceUpload(
  props: ReferenceUploaderProps,
  uploadPolicy: UploadPolicy | null,
  { editor, showError, clearError }: UploadCallbacks,
) {
  const getProps = useStableCallback(() => props)
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()

  /**
   * Returns the maximum size of a file in bytes: the limit for references or the general upload
   * limit, whichever is lower. 0 until the limits have loaded.
   */
  const getUploadLimitBytes = (kind: MediaKind): number =>
    props.policy && uploadPolicy
      ? Math.min(props.policy.limits[kind] ?? Infinity, uploadPolicy.limits.max_each_bytes)
      : 0
  const getUploadLimitText = (kind: MediaKind): string =>
    getUploadLimitBytes(kind)
      ? `${toMegabytes(getUploadLimitBytes(kind))} MB each`
      : 'Checking upload limits…'

  function getUploadOptions(kind: MediaKind) {
    const { policy, references, threadId, context } = getProps()
    const maxFiles = policy?.max_files
    return {
      kinds: [kind],
      threadId: context === 'cad' ? null : threadId,
      room: (maxFiles ?? Infinity) - references.length,
      maxEachBytes: getUploadLimitBytes(kind),
      refusal: `Use up to ${maxFiles ?? MAX_REFERENCES} references; ${kind} files must be within ${getUploadLimitText(kind)}.`,
    }
  }

  async function uploadReferences(kind: MediaKind, files: readonly File[]) {
    const { busy, onBusy, onMessage } = getProps()
    if (busy)
      return showError(
        'Another action is still in progress. Wait for it to finish, then select your files again.',
      )
    const uploadOptions = getUploadOptions(kind)
    clearError()
    try {
      await validateMediaFiles(files, uploadOptions)
    } catch (failure) {
      return showError(getErrorMessage(failure))
    }

    onBusy(true)
    onMessage('Uploading and checking your references…')
    let ids: number[]
    try {
      const fileNames = files.map(({ name }) => name).join(', ')
      ids = await runWithAlert(fileNames, () => uploadMedia(files, uploadOptions))
    } catch (failure) {
      return showError(
        `${getErrorMessage(failure)} If processing is still underway, attach the completed upload from My Files; do not upload it twice.`,
      )
    } finally {
      getProps().onBusy(false)
    }
    // Changes are ignored while an action is running, so only add the files after the upload has
    // ended.
    editor.add(ids)
    getProps().onMessage('References attached. Add instructions for each, then save the brief.')
  }

  return {
    getUploadLimitText,
    upload: (kind: MediaKind, files: readonly File[]) =>
      void action.run(`upload ${kind}`, () => uploadReferences(kind, files)),
    isUploading: (kind: MediaKind) => action.isBusy(`upload ${kind}`),
  }
}
