import type { WorkbenchEntry } from './record.ts'

export type WorkbenchIcon =
  | 'web'
  | 'memory'
  | 'archive'
  | 'spreadsheet'
  | 'image'
  | 'video'
  | 'audio'
  | 'code'
  | 'document'
  | 'file'

interface Group {
  icon: WorkbenchIcon
  extensions: readonly string[]
  /** Label of the file type. Defaults to the file extension. */
  label?: string | undefined
  mime?: string | undefined
}

const createFileTypeGroup = (
  icon: WorkbenchIcon,
  extensions: string,
  label?: string,
  mime?: string,
): Group => ({
  icon,
  extensions: extensions.split(' '),
  label,
  mime,
})

const GROUPS: readonly Group[] = [
  createFileTypeGroup('archive', 'zip tar gz 7z', 'ZIP'),
  createFileTypeGroup('spreadsheet', 'xls xlsx csv ods'),
  createFileTypeGroup('image', 'png jpg jpeg webp gif svg', 'Image', 'image/'),
  createFileTypeGroup('video', 'mp4 mov webm', 'Video', 'video/'),
  createFileTypeGroup('audio', 'mp3 wav m4a ogg', 'Audio', 'audio/'),
  createFileTypeGroup('code', 'js jsx ts tsx php py html css json sql'),
  createFileTypeGroup('document', 'pdf doc docx txt md ppt pptx'),
]

/** Returns the icon and label with which a list displays a workbench entry. */
export function workbenchFileKind(entry: WorkbenchEntry): { icon: WorkbenchIcon; label: string } {
  const { kind, filename, title, mime: type = '' } = entry
  if (kind === 'web') return { icon: 'web', label: 'Web' }
  if (kind === 'memory') return { icon: 'memory', label: 'Memory' }
  const name = filename || title
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  const found = GROUPS.find(
    ({ extensions, mime }) => extensions.includes(extension) || (mime && type.startsWith(mime)),
  )
  if (found) return { icon: found.icon, label: found.label ?? extension.toUpperCase() }
  return { icon: 'file', label: kind === 'artifact' ? 'Saved output' : 'File' }
}
