import type { ComponentType } from 'react'
import { FilesAttachDialog } from '../../files/index.ts'
import { WorkbenchTrigger } from '../tools/workbench/WorkbenchTrigger.tsx'
import { FollowupNotice } from '../tools/followups/FollowupNotice.tsx'

/**
 * Places in the composer for tools that are made elsewhere: each names its component here. What isn't
 * named isn't drawn, and no entry leads to it.
 */
export interface ComposerPlaces {
  /** Opens the workbench of the conversation. */
  WorkbenchTrigger?: ComponentType
  /** Says what becomes of texts that are added to a request. */
  FollowupNotice?: ComponentType<{ busy: boolean; hasText: boolean }>
  /** Chooses among the files that the service keeps; open for as long as it is mounted. */
  FilesAttachDialog?: ComponentType<FilesAttachDialogProps>
}

export interface FilesAttachDialogProps {
  onClose: () => void
  onAttach: (fileId: number, title: string) => void
}

export const PLACES: ComposerPlaces = {
  FilesAttachDialog,
  FollowupNotice,
  WorkbenchTrigger,
}
