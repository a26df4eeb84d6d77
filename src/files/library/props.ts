import type { ReactNode } from 'react'
import type { FileRecord } from '../fileRecord.ts'

/** Options for the stored files in all places where they are used. */
export interface MyFilesProps {
  isOpen: boolean
  onClose: () => void
  /** Fills its container. Otherwise it renders a dialog of its own. */
  inPanel?: boolean
  /** The section that is shown first. */
  origin?: 'uploads' | 'outputs'
  /**
   * Inserts a text into the composer and makes room for it. Without this, actions that lead to the
   * chat are hidden.
   */
  onCopyToChat?: ((text: string) => void) | undefined
  onOpenReview?: ((reviewId: number) => void) | undefined
  /** Lets the user choose a file. */
  onSelectFile?: (file: FileRecord) => void
  /** Only shows images. */
  mediaOnly?: boolean
  /** Shown until there is an image. */
  mediaIntro?: ReactNode
  onCreateImage?: () => void
  onReviseImage?: (file: FileRecord) => void
  /** Only shows the actions for this file. */
  actionOnlyFileId?: number
  allowDelete?: boolean
  onFileUpdated?: () => void
  onPreviewFile?: (fileId: number) => void
}
