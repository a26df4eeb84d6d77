import { Archive, CalendarCheck, FilePen, MessageSquareText, OctagonAlert } from 'lucide-react'
import type { IconChoice } from '../../../kit/icons/index.ts'

interface ActionDetails {
  /** Name of the action in the settings that define what the assistant can do in an inbox. */
  label: string
  /** Label of the button that runs the action for a single email. */
  singleEmailLabel: string
  icon: IconChoice
  description: string
  /**
   * Kind of folder to which the action moves emails, if it does. This is a key of `folders` in the
   * inbox's settings.
   */
  folder?: string
}

const icons = {
  archive: <Archive aria-hidden="true" />,
  draft: <FilePen aria-hidden="true" />,
  junk: <OctagonAlert aria-hidden="true" />,
  task: <CalendarCheck aria-hidden="true" />,
  service: <MessageSquareText aria-hidden="true" />,
}

/** Everything that the assistant can do in a mailbox, in display order. */
const MAILBOX_ACTIONS = {
  mark_read: {
    label: 'Mark as read',
    singleEmailLabel: 'Mark as read',
    icon: 'mail',
    description: 'Mark a Microsoft message as read.',
  },
  mark_unread: {
    label: 'Mark as unread',
    singleEmailLabel: 'Mark as unread',
    icon: 'mail',
    description: 'Mark a Microsoft message as unread.',
  },
  move: {
    label: 'Move to a folder',
    singleEmailLabel: 'Move to a folder',
    icon: 'folder',
    description:
      'Move only emails you request or a saved rule matches. Choose the destination for each action.',
  },
  archive: {
    label: 'Archive',
    singleEmailLabel: 'Archive',
    icon: icons.archive,
    description: 'Keep emails, clear your inbox.',
    folder: 'archive',
  },
  junk: {
    label: 'Move to Junk',
    singleEmailLabel: 'Move to Junk',
    icon: icons.junk,
    description:
      'Move selected or rule-matched emails to your Junk folder. No automatic spam classification.',
    folder: 'junk',
  },
  trash: {
    label: 'Move to Trash',
    singleEmailLabel: 'Move to Trash',
    icon: 'delete',
    description: 'Move selected or rule-matched emails to Trash. Quorvin never empties Trash.',
    folder: 'trash',
  },
  draft: {
    label: 'Save reply drafts',
    singleEmailLabel: 'Prepare a reply draft',
    icon: icons.draft,
    description: 'Save replies for you to review and send.',
    folder: 'drafts',
  },
  save_attachment: {
    label: 'Save attachments',
    singleEmailLabel: 'Save an attachment',
    icon: 'file',
    description: 'Keep supported attachments in My Files.',
  },
  task: {
    label: 'Create Daily Tasks',
    singleEmailLabel: 'Create a Daily Task',
    icon: icons.task,
    description: 'Turn an email into a Daily Task.',
  },
  service_request: {
    label: 'Create Service Requests',
    singleEmailLabel: 'Create a Service Request',
    icon: icons.service,
    description: 'Create a request for staff to review.',
  },
} satisfies Record<string, ActionDetails>

export type MailboxActionKey = keyof typeof MAILBOX_ACTIONS

export const ACTION_KEYS = Object.keys(MAILBOX_ACTIONS) as MailboxActionKey[]

export const getMailboxActionDetails = (action: MailboxActionKey): ActionDetails =>
  MAILBOX_ACTIONS[action]

const isMailboxActionKey = (action: string): action is MailboxActionKey =>
  Object.hasOwn(MAILBOX_ACTIONS, action)

/**
 * Returns the label of something that the assistant can do in a mailbox, such as "Archive". For an
 * unknown action, returns its key.
 */
export const getMailboxActionLabel = (action: string) =>
  isMailboxActionKey(action) ? getMailboxActionDetails(action).label : action

/**
 * Returns the actions that an inbox supports. If `allowedActions` is null, it supports all of them.
 */
export const getSupportedMailboxActions = (allowedActions: readonly string[] | null) =>
  allowedActions ? ACTION_KEYS.filter((action) => allowedActions.includes(action)) : ACTION_KEYS

/**
 * Icons for what the assistant can do in a mailbox, by the keys of the actions. Some section
 * headings use them, too.
 */
export const ACTION_ICONS = icons
