import type { ReactNode } from 'react'
import type { FileRecord } from '../fileRecord.ts'

/** Props of `MyFiles`, which shows the user's stored files in several places of the app. */
export interface MyFilesProps {
  isOpen: boolean
  onClose: () => void
  /** Whether the list of files fills its container. Otherwise, it opens in a dialog. */
  inPanel?: boolean
  /** The tab that is shown first. */
  origin?: 'uploads' | 'outputs'
  /**
   * Inserts a text into the message field. If undefined, file actions that use the chat are hidden.
   */
  onCopyToChat?: ((text: string) => void) | undefined
  onOpenReview?: ((reviewId: number) => void) | undefined
  /**
   * Called with the file that the user has selected. If this is set, files can only be selected,
   * not changed.
   */
  onSelectFile?: (file: FileRecord) => void
  /** Whether only images are shown. */
  mediaOnly?: boolean
  /** Introduction that is shown while the user has no stored images. */
  mediaIntro?: ReactNode
  onCreateImage?: () => void
  onReviseImage?: (file: FileRecord) => void
  /** ID of a stored file. If this is set, only the actions for that file are shown. */
  actionOnlyFileId?: number
  allowDelete?: boolean
  onFileUpdated?: () => void
  onPreviewFile?: (fileId: number) => void
}
