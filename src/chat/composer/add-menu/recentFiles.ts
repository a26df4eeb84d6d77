import { createHttpClient } from '../../../lib/http.ts'
import { toObjectOrEmpty, id, list, number, type Read, object, text } from '../../../lib/read.ts'
import { formatBytes } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Failed to load files',
})

const readRecentFile = object({
  id,
  title: text,
  name: text,
  original_name: text,
  mime: text,
  size: number,
  created_at: text,
})

export type RecentFile = Read<typeof readRecentFile>

export const loadRecentFiles = () =>
  request('/api/files', { query: { sort: 'recent', page: 1 }, read: readNewestFiles })

function readNewestFiles(response: unknown): RecentFile[] {
  // The list can be in either of these fields.
  const { files, data } = toObjectOrEmpty(response)
  return list(readRecentFile)([files, data].find(Array.isArray)).slice(0, 8)
}

export const recentFileTitle = ({ id: fileId, title, name, original_name }: RecentFile): string =>
  title || name || original_name || `File #${fileId}`

/** Returns the size and date of a recent file, for example "1.5 MB · Dec 22". */
export const formatRecentFileMeta = ({ size, created_at }: RecentFile): string =>
  [size > 0 && formatBytes(size, 'short'), formatDate(created_at, { year: false })]
    .filter(Boolean)
    .join(' · ')

/**
 * Whether browsers can display a preview of the file. Photoshop files have an image type, too, but
 * can't be displayed.
 */
export const hasThumbnail = ({ mime }: RecentFile): boolean =>
  mime.startsWith('image/') && mime !== 'image/vnd.adobe.photoshop'
