import { useRef } from 'react'
import { withTypedNames } from '../../../lib/withTypedNames.ts'
import { Button, type ButtonProps } from './Button.tsx'

interface FileButtonProps extends Omit<ButtonProps, 'type' | 'onClick'> {
  /** What the device offers to choose: "image/png,image/jpeg". Whatever comes still wants a check. */
  accept?: string | undefined
  multiple?: boolean
  /** Gets what was chosen, at least one. */
  onFiles: (files: File[]) => void
  /** False keeps the device's file chooser closed. */
  beforeSelect?: (() => boolean) | undefined
}

/** Lets the user choose files of the device: `<FileButton onFiles={([photo]) => …}>Choose photo</FileButton>`. */
export function FileButton({
  accept,
  multiple,
  onFiles,
  beforeSelect,
  ...button
}: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button
        icon="upload"
        {...button}
        onClick={() => (beforeSelect?.() ?? true) && chooser.current?.click()}
      />
      <input
        ref={chooser}
        type="file"
        hidden
        accept={accept}
        multiple={multiple}
        onChange={({ currentTarget }) => {
          const files = withTypedNames(currentTarget.files ?? [])
          // Else the same file couldn't be chosen again.
          currentTarget.value = ''
          if (files.length > 0) onFiles(files)
        }}
      />
    </>
  )
}
