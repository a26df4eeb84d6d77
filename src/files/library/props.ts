import type { ReactNode } from 'react'
import type { FileRecord } from '../fileRecord.ts'

/** What the panel of stored files can be asked to do, in each of its places. */
export interface MyFilesProps {
  isOpen: boolean
  onClose: () => void
  /** It fills the place that holds it; otherwise it draws a dialog of its own. */
  inPanel?: boolean
  /** What it shows first. */
  origin?: 'uploads' | 'outputs'
  /** Makes room for the composer and puts a text into it. Without it, nothing leads to the chat. */
  onCopyToChat?: ((text: string) => void) | undefined
  onOpenReview?: ((reviewId: number) => void) | undefined
  /** Lets the user choose one file. */
  onSelectFile?: (file: FileRecord) => void
  /** Shows the images alone. */
  mediaOnly?: boolean
  /** Stands in the place of the first image. */
  mediaIntro?: ReactNode
  onCreateImage?: () => void
  onReviseImage?: (file: FileRecord) => void
  /** Shows nothing but what can be done with this file. */
  actionOnlyFileId?: number
  allowDelete?: boolean
  onFileUpdated?: () => void
  onPreviewFile?: (fileId: number) => void
}
