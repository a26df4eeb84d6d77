import { path } from '../../../../lib/urls.ts'
import {
  getSupportedMailboxActions,
  getMailboxActionDetails,
  type MailboxActionKey,
} from '../actions.tsx'
import {
  settingsResponse,
  requestMailbox,
  type InboxSettings,
  type PermissionMode,
} from '../mailbox.ts'

/**
 * Values of the form that defines what the assistant can do in a mailbox. For example,
 * `mode archive` is "ask", `accepts archive` is true, and `folder archive` is "Done". Each choice is
 * a separate field, so that unsaved choices can be combined with changes made elsewhere.
 */
export type PermissionChoices = {
  [Action in MailboxActionKey as `mode ${Action}`]?: PermissionMode
} & { [Action in MailboxActionKey as `accepts ${Action}`]?: boolean } & {
  [Kind in FolderKind as `folder ${Kind}`]?: string
} & {
  writing_style: string
  restart_monitoring?: boolean
}

export type FolderKind = 'archive' | 'junk' | 'trash' | 'drafts' | 'sent'

const KINDS: readonly FolderKind[] = ['archive', 'junk', 'trash', 'drafts', 'sent']

export const getActionFolderKind = (action: MailboxActionKey) =>
  getMailboxActionDetails(action).folder as FolderKind | undefined

/**
 * Converts the saved settings of a mailbox to values of the form. `defaults` are suggestions for
 * folders that the user has never chosen.
 */
export function toPermissionChoices(
  settings: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
): PermissionChoices {
  const folders = { ...defaults, ...settings.folders }
  const choices: Record<string, unknown> = { writing_style: settings.writing_style }
  for (const [action, mode] of Object.entries(getSavedPermissionModes(settings)))
    choices[`mode ${action}`] = mode
  // Leave a folder undefined if the user has never chosen one and the service doesn't suggest any.
  // If it were saved as empty, later suggestions would be ignored.
  for (const kind of KINDS) choices[`folder ${kind}`] = folders[kind]
  return choices as PermissionChoices
}

/**
 * Returns the choices whose names start with `prefix`, without it. For example, `mode ` returns
 * `{ archive: 'ask' }`.
 */
const getChoicesByPrefix = (choices: PermissionChoices, prefix: string) =>
  Object.fromEntries(
    Object.entries(choices).flatMap(([name, value]) =>
      name.startsWith(prefix) && value !== undefined ? [[name.slice(prefix.length), value]] : [],
    ),
  )

const getSavedPermissionModes = ({ saved_permissions, permissions }: InboxSettings) =>
  saved_permissions ?? permissions

/**
 * Returns whether the form contains folders that the service has suggested. They aren't used until
 * the user saves them.
 */
export const hasUnsavedFolderSuggestions = (
  { folders }: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
) => KINDS.some((kind) => defaults[kind] && folders[kind] === undefined)

export const getPermissionMode = (
  choices: PermissionChoices,
  action: MailboxActionKey,
): PermissionMode => choices[`mode ${action}`] ?? 'off'

const getDestinationFolder = (choices: PermissionChoices, action: MailboxActionKey) => {
  const kind = getActionFolderKind(action)
  return kind ? (choices[`folder ${kind}`] ?? '') : ''
}

const MOVE_ACTIONS: readonly MailboxActionKey[] = ['move', 'archive', 'junk', 'trash']

/**
 * Returns whether the user must accept a risk before the action can be used in its selected mode.
 */
export const needsRiskConsent = (choices: PermissionChoices, action: MailboxActionKey) => {
  const mode = getPermissionMode(choices, action)
  return mode !== 'off' && (mode === 'automatic' || MOVE_ACTIONS.includes(action))
}

/**
 * Returns whether the user has already accepted the risk of this action with its selected mode and
 * folder.
 */
export function hasAcceptedActionRisk(
  settings: InboxSettings,
  choices: PermissionChoices,
  action: MailboxActionKey,
): boolean {
  const saved = toPermissionChoices(settings)
  return (
    settings.consent_valid[action] === true &&
    getPermissionMode(choices, action) === getPermissionMode(saved, action) &&
    getDestinationFolder(choices, action) === getDestinationFolder(saved, action)
  )
}

/**
 * Returns the labels of the actions for which the user still has to choose a folder or accept a
 * risk before the form can be saved.
 */
export function findMissingPermissionChoices(settings: InboxSettings, choices: PermissionChoices) {
  const actions = getSupportedMailboxActions(settings.allowed_actions)
  const getActionLabels = (isIncluded: (action: MailboxActionKey) => boolean) =>
    actions.filter(isIncluded).map((action) => getMailboxActionDetails(action).label)
  return {
    folders: getActionLabels(
      (action) =>
        getActionFolderKind(action) !== undefined &&
        getPermissionMode(choices, action) !== 'off' &&
        getDestinationFolder(choices, action) === '',
    ),
    consents: getActionLabels(
      (action) =>
        needsRiskConsent(choices, action) &&
        !hasAcceptedActionRisk(settings, choices, action) &&
        !choices[`accepts ${action}`],
    ),
  }
}

const CHANGES_MAIL: readonly MailboxActionKey[] = [
  ...MOVE_ACTIONS,
  'draft',
  'mark_read',
  'mark_unread',
]

/**
 * Returns whether the assistant can't use this action, because Microsoft only allows the app to
 * read the inbox.
 */
export const isActionBlockedByMicrosoft = (settings: InboxSettings, action: MailboxActionKey) =>
  settings.provider === 'outlook' && !settings.can_manage_mailbox && CHANGES_MAIL.includes(action)

export async function saveMailboxPermissions(
  settings: InboxSettings,
  choices: PermissionChoices,
): Promise<InboxSettings> {
  const accepted = getChoicesByPrefix(choices, 'accepts ')
  const { settings: saved } = await requestMailbox(
    path`/inbox/${settings.connection_uuid}/settings`,
    {
      ...settingsResponse,
      method: 'PUT',
      json: {
        ...settings,
        permissions: {
          ...getSavedPermissionModes(settings),
          ...getChoicesByPrefix(choices, 'mode '),
        },
        folders: { ...settings.folders, ...getChoicesByPrefix(choices, 'folder ') },
        writing_style: choices.writing_style,
        ...(Object.keys(accepted).length > 0 && { consent_acceptances: accepted }),
        ...(choices.restart_monitoring !== undefined && {
          restart_monitoring: choices.restart_monitoring,
        }),
      },
    },
  )
  return saved
}
