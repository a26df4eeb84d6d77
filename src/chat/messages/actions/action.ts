import type { ComponentType } from 'react'
import type { IconChoice } from '../../../kit/icons/index.ts'
import type { PanelHost } from '../../../kit/panels/index.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'

/** The message that an action applies to, and everything else that the action may use. */
export interface ActionContext {
  message: ChatMessage
  chat: ChatStore
  host: PanelHost
  /** The user's question before this answer. */
  question(): string | undefined
}

/**
 * Whether the answer has failed or was stopped before the service stored any of it. Such an answer
 * can't be rated or shared.
 */
export const isUnknownToService = ({ storedId, hasFailed, isStopped }: ChatMessage): boolean =>
  !storedId && Boolean(hasFailed || isStopped)

/** An action for a message: a button or an item of a small menu. */
export interface MessageAction {
  label: string
  /** Tooltip of the action's button. Only needed if it says more than the label. */
  title?: string
  icon: IconChoice
  /** Whether the action is displayed for a message. Defaults to always. */
  isOffered?: (context: ActionContext) => boolean
  run: (context: ActionContext) => void
}

/** An action whose button has its own state, such as a rating. Rendered for each visible answer. */
export interface MessageControl {
  Control: ComponentType<ActionContext>
}

export interface MessageActionMenu {
  label: string
  icon: IconChoice
  actions: readonly MessageAction[]
}

/** Actions for a message, from left to right. A `line` separates groups. */
export type ActionRow = readonly (MessageAction | MessageControl | MessageActionMenu | 'line')[]
