import type { ComponentType } from 'react'
import type { ChatMessage } from '../engine/records.ts'
import { DeepResearchReportCard } from './answer/DeepResearchReportCard.tsx'
import { FollowupAdditionItem } from '../tools/followups/FollowupAdditionItem.tsx'
import { useWithAdditions } from '../tools/followups/useWithAdditions.ts'

/**
 * Places in the message list for tools that are made elsewhere: each names its part here. What isn't
 * named isn't drawn.
 */
export interface MessagePlaces {
  /** Details that the user has added to a request while it was being answered. */
  followups?: FollowupPlaces
  /** Above each finished answer. */
  ResearchReport?: ComponentType<{ message: ChatMessage }>
}

export interface FollowupPlaces {
  /** The list with the additions in it; the same one while nothing has changed. */
  useWithAdditions: (messages: readonly ChatMessage[]) => readonly ChatMessage[]
  /** The bubble of a message that has a `followupEntry`. */
  Addition: ComponentType<{ message: ChatMessage }>
}

export const PLACES: MessagePlaces = {
  followups: { useWithAdditions, Addition: FollowupAdditionItem },
  ResearchReport: DeepResearchReportCard,
}
