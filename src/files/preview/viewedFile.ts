import { path } from '../../lib/urls.ts'
import type { FileRecord } from '../fileRecord.ts'

/** The properties of a stored file that are needed for showing it. */
export interface ViewedFile extends Pick<FileRecord, 'id' | 'name' | 'mime' | 'size'> {
  title?: string | null | undefined
}

export const getFileTitle = ({ title, name }: ViewedFile): string => title || name

export const getFileDownloadUrl = ({ id }: ViewedFile): string => path`/api/files/${id}/download`
