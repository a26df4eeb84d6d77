import type { ComponentType } from 'react'
import { FilesAttachDialog } from '../../files/index.ts'
import { FollowupNotice } from '../tools/followups/FollowupNotice.tsx'
import type { PromptEntry } from './state/contract.ts'

/**
 * Places in the composer for tools that are made elsewhere: each names its component here. What isn't
 * named isn't drawn, and no entry leads to it.
 */
export interface ComposerPlaces {
  /** Opens the workbench of the conversation. */
  WorkbenchTrigger?: ComponentType
  /** Says what becomes of texts that are added to a request. */
  FollowupNotice?: ComponentType<{ busy: boolean; hasText: boolean }>
  /** A dialog, open for as long as it is mounted. */
  PromptLibrary?: ComponentType<PromptLibraryProps>
  /** Chooses among the files that the service keeps; open for as long as it is mounted. */
  FilesAttachDialog?: ComponentType<FilesAttachDialogProps>
}

export interface PromptLibraryProps {
  onClose: () => void
  onSelect: (entry: PromptEntry) => void
  /** No entry can be used while an answer is on its way. */
  disabled: boolean
}

export interface FilesAttachDialogProps {
  onClose: () => void
  onAttach: (fileId: number, title: string) => void
}

export const PLACES: ComposerPlaces = {
  FilesAttachDialog,
  FollowupNotice,
}
