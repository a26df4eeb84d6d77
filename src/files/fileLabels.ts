import type { IconName } from '../kit/icons/index.ts'
import { formatDate, parseTimeFromService } from '../lib/time.ts'
import type { FileRecord } from './fileRecord.ts'

type LabeledFile = Pick<FileRecord, 'id' | 'name' | 'mime' | 'created_at'> & { title?: string }

/** Returns the title under which lists show a file. */
export function fileDisplayTitle(file: LabeledFile): string {
  const { id, title, name, mime, created_at } = file
  if (title) return title
  const isUnnamedVideo = mime.startsWith('video/') && name.toLowerCase() === 'final.mp4'
  return isUnnamedVideo ? `Video · ${formatRelativeDay(created_at)} · #${id}` : name
}

/**
 * Formats the time when a file was created relative to now, such as "Today" for less than 24 hours.
 * Returns the date after a week.
 */
export function formatRelativeDay(time: string, now = new Date()): string {
  const date = parseTimeFromService(time)
  if (!date) return ''
  const days = Math.floor((now.getTime() - date.getTime()) / 86_400_000)
  if (days < 1) return 'Today'
  if (days === 1) return 'Yesterday'
  if (days < 7) return `${days}d ago`
  const isThisYear = date.getFullYear() === now.getFullYear()
  return formatDate(date, { year: !isThisYear })
}

const ICONS: readonly [mime: RegExp, icon: IconName][] = [
  [/^image\//, 'image'],
  [/^application\/pdf$/, 'file'],
  [/spreadsheet|csv|excel/, 'chart'],
  [/word|document|text\//, 'file'],
  [/zip|tar|compress/, 'folder'],
  [/video\//, 'video'],
  [/audio\//, 'audio'],
]

export const fileMimeIcon = (mime: string): IconName =>
  ICONS.find(([type]) => type.test(mime))?.[1] ?? 'link'

const KINDS: readonly [typeAndName: RegExp, kind: string][] = [
  [/wordprocessing|msword|\.docx?$/, 'Word document'],
  [/spreadsheetml|ms-excel|\.xlsx?$/, 'Excel spreadsheet'],
  [/presentationml|ms-powerpoint|\.pptx?$/, 'PowerPoint presentation'],
  [/opendocument\.spreadsheet|\.ods$/, 'Spreadsheet'],
  [/opendocument\.presentation|\.odp$/, 'Presentation'],
  [/opendocument\.text|rtf|\.odt$/, 'Text document'],
  [/\/pdf/, 'PDF document'],
  [/\/csv|\.csv$/, 'CSV table'],
  [/\/html|\.html?$/, 'Web page'],
  [/zip|\/x-tar|compressed/, 'Archive'],
]

/** Returns a readable name for the type of a file, such as "Word document". */
export function getFileKindName({ mime, name }: Pick<FileRecord, 'mime' | 'name'>): string {
  const knownKind = KINDS.find(([kind]) => kind.test(`${mime} ${name.toLowerCase()}`))?.[1]
  if (knownKind) return knownKind
  const extension = /\.([a-z\d]{1,5})$/i.exec(name)?.[1]?.toUpperCase() ?? ''
  const [family = ''] = mime.split('/')
  const noun = ['image', 'video', 'audio', 'text'].includes(family) ? family : 'file'
  return extension ? `${extension} ${noun}` : noun[0]?.toUpperCase() + noun.slice(1)
}

/**
 * Removes characters from a file title that would break a reference to the file in a message: "#",
 * brackets and line breaks.
 */
export const removeReferenceSyntaxFromTitle = (title: string): string =>
  title
    .replace(/[#[\]]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
