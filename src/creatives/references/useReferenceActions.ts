import { useState } from 'react'
import type { FileRecord, UploadPolicy } from '../../files/index.ts'
import {
  useActionRunner,
  useRunWithAlertAfterLeaving,
  useStableCallback,
} from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { shortenText } from '../../lib/text.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import { fileDetails, referenceAvailable, type FileDetails } from './fileDetails.ts'
import { MAX_NOTES_LENGTH, MAX_REFERENCES } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { getReferenceFileError, getReferenceCountError, toMegabytes } from './rules.ts'
import { validateMediaFiles, uploadMedia } from './uploadMedia.ts'

/** Returns the actions for the list of reference files, such as uploading a file. */
export function useReferenceActions(props: ReferenceUploaderProps, upload: UploadPolicy | null) {
  const getProps = useStableCallback(() => props)
  const [editor] = useState(() => createReferenceEditor(getProps))
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const [isPicking, setPicking] = useState(false)

  const showError = (reason: string) => {
    setErrorMessage(reason)
    getProps().onMessage(reason)
  }

  /** Attaches a stored file as a reference. `notes` are the instructions on how to use it. */
  function attachReference(file: FileDetails, notes = '') {
    const { policy, references, onMessage } = getProps()
    if (!policy) return
    setErrorMessage(null)
    const fileError = getReferenceFileError(file, policy)
    if (fileError) return showError(fileError)
    // Update the file's status even if the file is already in the list. It may have been added
    // while the service was still checking it.
    fileDetails.add(file)
    if (!references.some(({ file_id }) => file_id === file.id)) {
      const countError = getReferenceCountError(references.length, policy)
      if (countError) return showError(countError)
      editor.add([file.id], shortenText(notes, MAX_NOTES_LENGTH))
      onMessage('Reference attached. Add instructions below, then save the brief.')
    } else onMessage('This reference is already attached.')
    setPicking(false)
  }

  /**
   * Returns the maximum size of a file in bytes: the limit for references or the general upload
   * limit, whichever is lower.
   */
  const getUploadLimitBytes = (kind: MediaKind): number =>
    props.policy && upload
      ? Math.min(props.policy.limits[kind] ?? Infinity, upload.limits.max_each_bytes)
      : 0
  const getUploadLimitText = (kind: MediaKind): string =>
    getUploadLimitBytes(kind)
      ? `${toMegabytes(getUploadLimitBytes(kind))} MB each`
      : 'Checking upload limits…'

  const uploadReferences = (kind: MediaKind, files: readonly File[]) =>
    action.run(`upload ${kind}`, async () => {
      const { policy, references, threadId, context, busy, onBusy, onMessage } = getProps()
      if (busy)
        return showError(
          'Another action is still in progress. Wait for it to finish, then select your files again.',
        )
      const maxFiles = policy?.max_files
      const uploadOptions = {
        kinds: [kind],
        threadId: context === 'cad' ? null : threadId,
        room: (maxFiles ?? Infinity) - references.length,
        maxEachBytes: getUploadLimitBytes(kind),
        refusal: `Use up to ${maxFiles ?? MAX_REFERENCES} references; ${kind} files must be within ${getUploadLimitText(kind)}.`,
      }
      setErrorMessage(null)
      try {
        await validateMediaFiles(files, uploadOptions)
      } catch (failure) {
        return showError(getErrorMessage(failure))
      }
      onBusy(true)
      onMessage('Uploading and checking your references…')
      let ids: number[]
      try {
        ids = await runWithAlert(files.map(({ name }) => name).join(', '), () =>
          uploadMedia(files, uploadOptions),
        )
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
    })

  return {
    editor,
    error: errorMessage,
    getUploadLimitText,
    upload: (kind: MediaKind, files: readonly File[]) => void uploadReferences(kind, files),
    isUploading: (kind: MediaKind) => action.isBusy(`upload ${kind}`),
    attach: attachReference,
    attachRecord: ({ id, name, title, mime, size, status }: FileRecord) =>
      attachReference({
        id,
        name: title || name,
        mime,
        size,
        available: referenceAvailable(status),
      }),
    /** Attaches an asset of a brand kit, with its usage notes as instructions. */
    attachAsset: ({ file_id, title, mime, size, available, notes }: ResolvedBrandAsset) =>
      file_id &&
      attachReference(
        {
          id: file_id,
          name: title,
          mime: mime ?? '',
          size: size ?? 0,
          available: available !== false,
        },
        notes,
      ),
    isPicking,
    openPicker() {
      setErrorMessage(null)
      setPicking(true)
    },
    closePicker: () => setPicking(false),
  }
}

export type ReferenceEditor = ReturnType<typeof createReferenceEditor>

/**
 * Creates the functions that change the list of reference files. They use the latest props, because
 * an upload can take minutes. The returned object stays the same, so that changing one file only
 * re-renders its own row.
 */
const createReferenceEditor = (getProps: () => ReferenceUploaderProps) => ({
  add: (ids: readonly number[], notes = '') =>
    getProps().onChange((references) => {
      const existingIds = references.map(({ file_id }) => file_id)
      const addedIds = [...new Set(ids)].filter((id) => !existingIds.includes(id))
      return [...references, ...addedIds.map((file_id) => ({ file_id, notes }))]
    }),
  remove(id: number) {
    const { sourceId, onChange } = getProps()
    onChange(
      (references) => references.filter(({ file_id }) => file_id !== id),
      sourceId === id ? null : undefined,
    )
  },
  setNotes: (id: number, notes: string) =>
    getProps().onChange((references) =>
      references.map((each) => (each.file_id === id ? { ...each, notes } : each)),
    ),
  chooseSource: (id: number | null) => getProps().onChange((references) => [...references], id),
  chooseTarget: (id: number, create: boolean) => getProps().onChooseTarget?.(id, create),
})
