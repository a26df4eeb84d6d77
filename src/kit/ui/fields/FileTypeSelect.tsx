import type { SelectOption } from './options.ts'
import { Select } from './Select.tsx'

export type FileType =
  | 'all'
  | 'image'
  | 'pdf'
  | 'document'
  | 'spreadsheet'
  | 'presentation'
  | 'video'
  | 'audio'
  | 'archive'
  | 'other'

const OPTIONS: readonly SelectOption<FileType>[] = [
  { value: 'all', label: 'All file types' },
  { value: 'image', label: 'Images' },
  { value: 'pdf', label: 'PDFs' },
  { value: 'document', label: 'Documents & text' },
  { value: 'spreadsheet', label: 'Spreadsheets' },
  { value: 'presentation', label: 'Presentations' },
  { value: 'video', label: 'Videos' },
  { value: 'audio', label: 'Audio' },
  { value: 'archive', label: 'Archives' },
  { value: 'other', label: 'Other files' },
]

interface FileTypeSelectProps {
  value: FileType
  onChange: (value: FileType) => void
}

export const FileTypeSelect = (props: FileTypeSelectProps) => (
  <Select
    {...props}
    className="qv-files-type"
    aria-label="File type"
    assistantFieldName="file_type"
    options={OPTIONS}
  />
)
