import { useState } from 'react'
import type { FileRecord, UploadPolicy } from '../../files/index.ts'
import { useStableCallback } from '../../kit/data/index.ts'
import { shortenText } from '../../lib/text.ts'
import type { ResolvedBrandAsset } from '../document/brand.ts'
import { createReferenceEditor } from './createReferenceEditor.ts'
import {
  fileDetailsStore,
  getDetailsOfBrandAsset,
  getDetailsOfFileRecord,
  type FileDetails,
} from './fileDetails.ts'
import { MAX_NOTES_LENGTH } from './records.ts'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import { getReferenceFileError, getReferenceCountError } from './rules.ts'
import { useReferenceUpload } from './useReferenceUpload.ts'

/**
 * Returns the actions for the list of reference files: uploading files, attaching stored ones, and
 * changing the list (`editor`).
 */
export function useReferenceActions(
  props: ReferenceUploaderProps,
  uploadPolicy: UploadPolicy | null,
) {
  // Uploads can take minutes, and the props may change in the meantime.
  const getLatestProps = useStableCallback(() => props)
  const [editor] = useState(() => createReferenceEditor(getLatestProps))
  const [error, setError] = useState<string | null>(null)
  const [isPicking, setPicking] = useState(false)

  const clearError = () => setError(null)
  function showError(message: string) {
    setError(message)
    getLatestProps().onMessage(message)
  }

  const { startUpload, isUploading } = useReferenceUpload({
    getLatestProps,
    uploadPolicy,
    showError,
    clearError,
    onUploaded: editor.add,
  })

  /** Attaches a stored file as a reference. `notes` are the instructions on how to use it. */
  function attachFile(file: FileDetails, notes = '') {
    const { policy, references } = getLatestProps()
    if (!policy) return
    clearError()
    const fileError = getReferenceFileError(file, policy)
    if (fileError) return showError(fileError)
    // Update the file's status even if the file is already in the list. It may have been added
    // while the service was still checking it.
    fileDetailsStore.add(file)
    if (references.some(({ file_id }) => file_id === file.id))
      return closePickerWithMessage('This reference is already attached.')
    const countError = getReferenceCountError(references.length, policy)
    if (countError) return showError(countError)
    editor.add([file.id], shortenText(notes, MAX_NOTES_LENGTH))
    closePickerWithMessage('Reference attached. Add instructions below, then save the brief.')
  }

  function closePickerWithMessage(message: string) {
    getLatestProps().onMessage(message)
    setPicking(false)
  }

  return {
    editor,
    error,
    startUpload,
    isUploading,
    attachFileRecord: (file: FileRecord) => attachFile(getDetailsOfFileRecord(file)),
    /** Attaches an asset of a brand kit, with its usage notes as instructions. */
    attachBrandAsset(asset: ResolvedBrandAsset) {
      if (asset.file_id) attachFile(getDetailsOfBrandAsset(asset, asset.file_id), asset.notes)
    },
    isPicking,
    openPicker() {
      clearError()
      setPicking(true)
    },
    closePicker: () => setPicking(false),
  }
}
