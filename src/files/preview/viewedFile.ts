import { path } from '../../lib/urls.ts'
import type { FileRecord } from '../fileRecord.ts'

/** As much of a stored file as it takes to show it. */
export interface ViewedFile extends Pick<FileRecord, 'id' | 'name' | 'mime' | 'size'> {
  title?: string | null | undefined
}

export const titleOf = ({ title, name }: ViewedFile): string => title || name

export const downloadAddress = ({ id }: ViewedFile): string => path`/api/files/${id}/download`
