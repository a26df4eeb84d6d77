import type { ComponentType } from 'react'
import {
  BackgroundWorkList,
  DeepResearch,
  ModelChoice,
  NotificationsBell,
  ProjectNotes,
  ResearchProgress,
  ThreadActionsMenu,
  useWorkCounts,
  VoiceSurfaces,
  WorkbenchAccordion,
  WorkbenchDrawer,
} from '../../chat/index.ts'
import { lazyPiece, type SidePanelProps } from '../../kit/ui/index.ts'

/**
 * Places in the frame for the tools around a conversation: each tool names its component here. What
 * isn't named isn't drawn, and no button leads to it.
 */
export interface FrameSlots {
  /** Says in the header that deep research is running. */
  researchProgress?: ComponentType
  /** What others have written to the user. */
  notifications?: ComponentType
  /** The button at the end of a conversation's row. */
  threadActions?: ComponentType<ThreadActionsProps>
  /** The choice of who answers, in the tools menu. */
  modelPicker?: ComponentType<{ onLearnAboutModels?: () => void }>
  backgroundWork?: BackgroundWorkSlot
  /** The sign of a connected service, such as "jira". */
  serviceIcon?: ComponentType<{ provider: string }>
  /** Side panels of the conversation, which makes room for them. */
  workbench?: ComponentType<SidePanelProps>
  projectContext?: ComponentType<SidePanelProps & ProjectWorkbenchProps>
  /** The workbench as the last section of the project's panel. */
  workbenchSection?: ComponentType<ProjectWorkbenchProps>
  deepResearch?: ComponentType<SidePanelProps>
  /** What a project's page and panel show between its members and its conversations, in this order. */
  projectSections?: readonly ComponentType<{ projectId: number }>[]
  /** What lies over the page while the user speaks and listens. */
  voice?: ComponentType
  /** What else draws itself over the page when it has something to show. */
  overlays?: readonly ComponentType[]
}

export const SLOTS: FrameSlots = {
  backgroundWork: { useCounts: useWorkCounts, List: BackgroundWorkList },
  deepResearch: DeepResearch,
  modelPicker: ModelChoice,
  notifications: NotificationsBell,
  researchProgress: ResearchProgress,
  threadActions: ThreadActionsMenu,
  projectContext: lazyPiece(
    () => import('../views/ProjectContext.tsx'),
    () => null,
  ),
  projectSections: [ProjectNotes],
  voice: VoiceSurfaces,
  workbench: WorkbenchDrawer,
  workbenchSection: WorkbenchAccordion,
}

export interface ThreadActionsProps {
  threadId: number
  threadTitle: string
  onRename: () => void
  onMove: () => void
  /** Missing where the conversation can't be shared one by one. */
  onShare?: () => void
  onDelete: () => void
}

export interface BackgroundWorkSlot {
  /** How many tasks are queued, running or stopping, and how many the list holds. */
  useCounts: () => { active: number; listed: number }
  /** Draws nothing while there is nothing to say. */
  List: ComponentType<{
    onView: (threadId: number) => void
    onEmailReview?: (runUuid: string) => void
  }>
}

/** The workbench inside the project's panel. */
export interface ProjectWorkbenchProps {
  isWorkbenchOpen: boolean
  onToggleWorkbench: () => void
}
