import type { ComponentType } from 'react'
import type { IconChoice } from '../../../kit/icons/index.ts'
import type { PanelHost } from '../../../kit/panels/index.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'

/** The message that an action is about, and what the action may use. */
export interface ActionSubject {
  message: ChatMessage
  chat: ChatStore
  host: PanelHost
  /** What the user wrote before this answer. */
  question(): string | undefined
}

/**
 * It has failed, or was stopped before the service kept any of it: there is nothing to rate, and nothing
 * that could be shared.
 */
export const isUnknownToService = ({ storedId, hasFailed, isStopped }: ChatMessage): boolean =>
  !storedId && Boolean(hasFailed || isStopped)

/** Something to do with a message: a button, or an entry of one of the small menus. */
export interface MessageAction {
  label: string
  /** Its tooltip, where that says more than the label. */
  title?: string
  icon: IconChoice
  /** Always, when missing. */
  isOffered?: (subject: ActionSubject) => boolean
  run: (subject: ActionSubject) => void
}

/** An action whose button has a state of its own, such as a rating. Drawn for each answer in view. */
export interface MessageControl {
  Control: ComponentType<ActionSubject>
}

export interface MessageActionMenu {
  label: string
  icon: IconChoice
  actions: readonly MessageAction[]
}

/** From left to right; a line parts groups. */
export type ActionRow = readonly (MessageAction | MessageControl | MessageActionMenu | 'line')[]
