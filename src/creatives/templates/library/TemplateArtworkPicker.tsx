import { useState } from 'react'
import { FileLibraryPicker, type FileRecord } from '../../../files/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { DesignFormat } from '../../document/formats.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { saveArtworkTemplate } from './saveTemplate.ts'

interface TemplateArtworkPickerProps {
  isOpen: boolean
  format: DesignFormat
  onSaved: () => void
  onClose: () => void
}

/**
 * Lets the user choose a picture from My Files and saves it as a template. If that fails, the picker
 * stays open and shows the error.
 */
export function TemplateArtworkPicker(props: TemplateArtworkPickerProps) {
  const { isOpen, format, onSaved, onClose } = props
  const { scope } = useStudio()
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const saveFileAsTemplate = async (file: FileRecord) => {
    try {
      setErrorMessage(null)
      // Pass the whole file, because its type and size have to be checked.
      await saveArtworkTemplate(scope, { ...file, name: file.title || file.name }, format)
      onClose()
      onSaved()
    } catch (failure) {
      setErrorMessage(getErrorMessage(failure))
    }
  }
  return (
    <FileLibraryPicker
      isOpen={isOpen}
      title="Choose template artwork"
      initialView="grid"
      selectionError={errorMessage}
      onSelect={(file) => void saveFileAsTemplate(file)}
      onClose={onClose}
    />
  )
}
