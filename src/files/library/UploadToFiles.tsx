import { useRef } from 'react'
import { FileUploadButton } from '../upload/FileUploadButton.tsx'
import { ALL_FILES } from './fileQuery.ts'
import type { FileList } from './useFileList.ts'

/** Stores files and shows them, the newest first. */
export function UploadToFiles({ list }: { list: FileList }) {
  const isStored = useRef(false)
  return (
    <FileUploadButton
      multiple
      onUploaded={() => {
        isStored.current = true
      }}
      onSettled={() => {
        // Of a failed upload, some files may have been stored.
        if (isStored.current) list.showNew({ ...ALL_FILES, origin: 'uploads' })
        else list.askAgain()
        isStored.current = false
      }}
    />
  )
}
