import type { FileRecord } from '../../../files/index.ts'
import { createClient } from '../../../lib/http.ts'
import { formatBytes } from '../../../lib/text.ts'
import { formatDate, parseServiceTime } from '../../../lib/time.ts'

const request = createClient({ errors: [], fallback: 'Failed to load files' })

export type RecentFile = Partial<FileRecord> & { id: number; original_name?: string | null }

export async function loadRecentFiles(): Promise<RecentFile[]> {
  const { files, data } = await request('/api/files', { query: { sort: 'recent', page: 1 } })
  const list = [files, data].find((value) => Array.isArray(value)) ?? []
  return (list as RecentFile[]).slice(0, 8)
}

export const recentFileTitle = ({ id, title, name, original_name }: RecentFile): string =>
  title || name || original_name || `File #${id}`

/** "1.5 MB · Dec 22" */
export function formatRecentFileMeta({ size = 0, created_at }: RecentFile): string {
  const date = parseServiceTime(created_at)
  return [
    size > 0 && formatBytes(size, 'short'),
    date && formatDate(date, { month: 'short', day: 'numeric' }),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Browsers can't draw the pictures of image editors. */
export const hasThumbnail = ({ mime = '' }: RecentFile): boolean =>
  mime.startsWith('image/') && mime !== 'image/vnd.adobe.photoshop'
