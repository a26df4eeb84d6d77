import { useMemo } from 'react'
import { IconButton, Menu, type MenuItem } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import type { ActionRow, ActionContext, MessageAction, MessageActionMenu } from './action.ts'
import './actions.css'

interface ActionButtonsProps {
  actions: ActionRow
  context: ActionContext
}

/** Buttons and small menus with the actions for a message. */
export function MessageActionButtons({ actions, context }: ActionButtonsProps) {
  return actions.map((action, index) => {
    if (action === 'line') return <span key={index} className="qv-message-actions-line" />
    if ('Control' in action) return <action.Control key={index} {...context} />
    if ('actions' in action)
      return <MessageActionSubmenu key={index} menu={action} context={context} />
    if (!isActionAvailable(action, context)) return null
    const { label, title = label, icon } = action
    return (
      <IconButton
        key={index}
        icon={icon}
        label={label}
        title={title}
        onClick={() => action.run(context)}
      />
    )
  })
}

interface ActionMenuProps {
  menu: MessageActionMenu
  context: ActionContext
}

/**
 * Small menu with several actions for a message. Its items are determined each time it opens,
 * because they can change while the message stays the same.
 */
function MessageActionSubmenu({ menu: { label, icon, actions }, context }: ActionMenuProps) {
  const getAvailableActions = () => actions.filter((action) => isActionAvailable(action, context))
  const createMenuItem = (action: MessageAction): MenuItem => ({
    label: action.label,
    icon: action.icon,
    onSelect: () => action.run(context),
  })
  if (getAvailableActions().length === 0) return null
  return (
    <Menu
      label={label}
      align="start"
      side="above"
      items={() => getAvailableActions().map(createMenuItem)}
      trigger={(trigger) => <IconButton {...trigger} icon={icon} label={label} />}
    />
  )
}

const isActionAvailable = (action: MessageAction, context: ActionContext) =>
  action.isOffered?.(context) ?? true

/** Returns everything that the actions of a message need. */
export function useMessageActionContext(message: ChatMessage): ActionContext {
  const chat = useChatStore()
  const host = useChatHost()
  return useMemo(
    () => ({
      message,
      chat,
      host,
      question: () => findQuestionTextBefore(message, chat.getState().messages),
    }),
    [message, chat, host],
  )
}

function findQuestionTextBefore(answer: ChatMessage, messages: readonly ChatMessage[]) {
  const index = messages.findIndex(({ id }) => id === answer.id)
  return messages.slice(0, Math.max(0, index)).findLast(({ role }) => role === 'user')?.content
}
