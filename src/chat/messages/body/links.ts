import { createContext } from 'react'
import type { SplitViewContent } from '../../engine/records.ts'

/** Where the links and cards of an answer lead. What isn't there does nothing. */
export interface MessageLinks {
  /** Shows a stored file; false when it can't be shown. */
  openGeneratedFilePreview(fileId: number): Promise<boolean>
  setActiveThread(threadId: number): void
  openSplitView(content: SplitViewContent): void
  openDocumentReview(reviewId: number): void
  openEmailRun(runUuid: string): void
  openFiles(): void
}

const nothing = () => {}

export const MessageLinkContext = createContext<MessageLinks>({
  openGeneratedFilePreview: async () => false,
  setActiveThread: nothing,
  openSplitView: nothing,
  openDocumentReview: nothing,
  openEmailRun: nothing,
  openFiles: nothing,
})
