import { useEffect, useRef, useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import { Button, ErrorNotices } from '../../kit/ui/index.ts'
import type { FileRecord } from '../fileRecord.ts'
import FileLibraryPicker from './FileLibraryPicker.tsx'
import { downloadStoredImage } from './downloadStoredImage.ts'

interface FilesImagePickerProps {
  /** Called with the content of the selected image and with its record in My Files. */
  onSelected: (image: File, record: FileRecord) => void
  onBusyChange?: (busy: boolean) => void
  disabled?: boolean
  label?: string
}

/**
 * Button that lets the user select an image from My Files instead of uploading one from the device.
 */
export default function FilesImagePicker(props: FilesImagePickerProps) {
  const { onSelected, onBusyChange, disabled = false, label = 'Choose from Quorvin Files' } = props
  const [isOpen, setOpen] = useState(false)
  const action = useActionRunner()
  const loadingController = useRef<AbortController>(null)
  useEffect(() => () => loadingController.current?.abort(), [])

  const downloadAndSelectImage = (record: FileRecord) =>
    action.run('choose', async () => {
      loadingController.current = new AbortController()
      const { signal } = loadingController.current
      onBusyChange?.(true)
      try {
        const image = await downloadStoredImage(record, signal)
        if (signal.aborted) return
        onSelected(image, record)
        setOpen(false)
      } catch (failure) {
        // Don't show an error if the user has closed the picker.
        if (!signal.aborted) throw failure
      } finally {
        onBusyChange?.(false)
      }
    })

  return (
    <>
      <Button
        size="small"
        icon="image"
        disabled={disabled}
        busy={action.busy}
        onClick={() => {
          action.clearError()
          setOpen(true)
        }}
      >
        {label}
      </Button>
      {!isOpen && <ErrorNotices actionRunner={action} />}
      <FileLibraryPicker
        isOpen={isOpen}
        title="Choose an image from Quorvin Files"
        imagesOnly
        initialView="grid"
        selectionBusy={action.busy}
        selectionError={action.error}
        onSelect={(record) => void downloadAndSelectImage(record)}
        onClose={() => {
          loadingController.current?.abort()
          setOpen(false)
        }}
      />
    </>
  )
}
