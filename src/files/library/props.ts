import type { ReactNode } from 'react'
import type { FileRecord } from '../fileRecord.ts'

/** Props of `MyFiles`, which shows the user's stored files in several places of the app. */
export interface MyFilesProps {
  isOpen: boolean
  onClose: () => void
  /** Whether it fills its container. Otherwise it renders a dialog of its own. */
  inPanel?: boolean
  /** The section that is shown first. */
  origin?: 'uploads' | 'outputs'
  /**
   * Inserts a text into the message field. If undefined, file actions that use the chat are hidden.
   */
  onCopyToChat?: ((text: string) => void) | undefined
  onOpenReview?: ((reviewId: number) => void) | undefined
  /** If set, the user can only select a file, and this is called with it. */
  onSelectFile?: (file: FileRecord) => void
  /** Whether only images are shown. */
  mediaOnly?: boolean
  /** Introduction that is shown until there is an image. */
  mediaIntro?: ReactNode
  onCreateImage?: () => void
  onReviseImage?: (file: FileRecord) => void
  /** If set, only the actions for this file are shown. */
  actionOnlyFileId?: number
  allowDelete?: boolean
  onFileUpdated?: () => void
  onPreviewFile?: (fileId: number) => void
}
