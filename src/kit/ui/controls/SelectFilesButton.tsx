import { useRef } from 'react'
import { normalizeUnicodeInFileNames } from '../../../lib/normalizeUnicodeInFileNames.ts'
import { Button, type ButtonProps } from './Button.tsx'

interface SelectFilesButtonProps extends Omit<ButtonProps, 'type' | 'onClick'> {
  /**
   * File types that the file dialog offers: "image/png,image/jpeg". Users can still select others,
   * so check the files.
   */
  accept?: string | undefined
  multiple?: boolean
  /** Called with the selected files, at least one. */
  onFiles: (files: File[]) => void
  /** Return false to prevent the file dialog from opening. */
  beforeSelect?: (() => boolean) | undefined
}

/**
 * Lets the user select files from the device:
 * `<SelectFilesButton onFiles={([photo]) => …}>Choose photo</SelectFilesButton>`.
 */
export function SelectFilesButton({
  accept,
  multiple,
  onFiles,
  beforeSelect,
  ...button
}: SelectFilesButtonProps) {
  const fileInput = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button
        icon="upload"
        {...button}
        onClick={() => {
          if (beforeSelect?.() ?? true) fileInput.current?.click()
        }}
      />
      <input
        ref={fileInput}
        type="file"
        hidden
        accept={accept}
        multiple={multiple}
        onChange={({ currentTarget }) => {
          const files = normalizeUnicodeInFileNames(currentTarget.files ?? [])
          // Clear the field. Otherwise, the same file couldn't be selected again.
          currentTarget.value = ''
          if (files.length > 0) onFiles(files)
        }}
      />
    </>
  )
}
