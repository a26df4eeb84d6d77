/*
 * Chooses an icon by testing the type of a record, or its name if there is no type, against a list
 * of patterns.
 */
import {
  FileCode,
  FileSpreadsheet,
  FileText,
  File,
  Folder,
  Image,
  type LucideIcon,
} from 'lucide-react'
import { formatValue, type WorkspaceRecord } from './records.ts'

/**
 * The first match wins, so order matters. A type like "officedocument.spreadsheetml" contains
 * "document" too, and is a spreadsheet only because that pattern comes earlier.
 */
const KINDS: [RegExp, LucideIcon][] = [
  [/image|\.(png|jpe?g|gif|webp|svg)$/i, Image],
  [/spreadsheet|excel|\.(xlsx?|csv)$/i, FileSpreadsheet],
  [/\.([jt]sx?|php|py|json|css|html)$/i, FileCode],
  [/document|pdf|text|\.(docx?|txt|pdf|md)$/i, FileText],
]

/** Icon for a file, based on its type or its name. */
export function FileIcon({ record }: { record: WorkspaceRecord }) {
  const type = record.fields.find(({ name }) => name === 'Type')?.value
  const typeOrName = formatValue(type || record.name)
  // Folders skip the patterns, so "notes.txt" as a folder keeps the folder icon.
  const isFolder = record.is_folder || record['folder'] === true
  const Icon = isFolder
    ? Folder
    : (KINDS.find(([pattern]) => pattern.test(typeOrName))?.[1] ?? File)
  return <Icon size={18} strokeWidth={1.8} data-folder={isFolder} aria-hidden="true" />
}
