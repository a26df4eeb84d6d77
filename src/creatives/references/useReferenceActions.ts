import { useState } from 'react'
import type { FileRecord, UploadPolicy } from '../../files/index.ts'
import { useStableCallback } from '../../kit/data/index.ts'
import { shortenText } from '../../lib/text.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { createReferenceEditor } from './createReferenceEditor.ts'
import { fileDetails, referenceAvailable, type FileDetails } from './fileDetails.ts'
import { MAX_NOTES_LENGTH } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { getReferenceFileError, getReferenceCountError } from './rules.ts'
import { useReferenceUpload } from './useReferenceUpload.ts'

/** Returns the actions for the list of reference files, such as uploading a file. */
export function useReferenceActions(
  props: ReferenceUploaderProps,
  uploadPolicy: UploadPolicy | null,
) {
  // Uploads can take minutes, so everything that runs after a click uses the latest props. `props` is
  // only for rendering.
  const getLatestProps = useStableCallback(() => props)
  const [editor] = useState(() => createReferenceEditor(getLatestProps))
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const [isPicking, setPicking] = useState(false)

  const showError = (reason: string) => {
    setErrorMessage(reason)
    getLatestProps().onMessage(reason)
  }
  const clearError = () => setErrorMessage(null)

  const upload = useReferenceUpload({
    getLatestProps,
    policy: props.policy,
    uploadPolicy,
    editor,
    showError,
    clearError,
  })

  /** Attaches a stored file as a reference. `notes` are the instructions on how to use it. */
  function attachReference(file: FileDetails, notes = '') {
    const { policy, references, onMessage } = getLatestProps()
    if (!policy) return
    clearError()
    const fileError = getReferenceFileError(file, policy)
    if (fileError) return showError(fileError)
    // Update the file's status even if the file is already in the list. It may have been added
    // while the service was still checking it.
    fileDetails.add(file)
    const isAttached = references.some(({ file_id }) => file_id === file.id)
    if (!isAttached) {
      const countError = getReferenceCountError(references.length, policy)
      if (countError) return showError(countError)
      editor.add([file.id], shortenText(notes, MAX_NOTES_LENGTH))
    }
    onMessage(
      isAttached
        ? 'This reference is already attached.'
        : 'Reference attached. Add instructions below, then save the brief.',
    )
    setPicking(false)
  }

  return {
    editor,
    error: errorMessage,
    ...upload,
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
      clearError()
      setPicking(true)
    },
    closePicker: () => setPicking(false),
  }
}
