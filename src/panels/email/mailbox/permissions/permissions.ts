import { path } from '../../../../lib/urls.ts'
import { getSupportedActions, getActionDetails, type MailboxActionKey } from '../actions.tsx'
import {
  settingsResponse,
  requestMailbox,
  type InboxSettings,
  type PermissionMode,
} from '../mailbox.ts'

/** Each choice is a field of its own, so that changes made elsewhere in the meantime are kept. */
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

export const getFolderKind = (action: MailboxActionKey) =>
  getActionDetails(action).folder as FolderKind | undefined

/** Initial values of the form. `defaults` are suggestions for folders that were never chosen. */
export function getInitialChoices(
  settings: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
): PermissionChoices {
  const folders = { ...defaults, ...settings.folders }
  const choices: Record<string, unknown> = { writing_style: settings.writing_style }
  for (const [action, mode] of Object.entries(getSavedModes(settings)))
    choices[`mode ${action}`] = mode
  // Without a suggestion, a folder that was never chosen stays undefined. If it were saved as
  // empty, later suggestions would be ignored.
  for (const kind of KINDS) choices[`folder ${kind}`] = folders[kind]
  return choices as PermissionChoices
}

const getSavedModes = ({ saved_permissions, permissions }: InboxSettings) =>
  saved_permissions ?? permissions

/** Returns whether there are suggested folders. They don't apply until they are saved. */
export const hasSuggestions = (
  { folders }: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
) => KINDS.some((kind) => defaults[kind] && folders[kind] === undefined)

const getMode = (choices: PermissionChoices, action: MailboxActionKey): PermissionMode =>
  choices[`mode ${action}`] ?? 'off'

const getFolder = (choices: PermissionChoices, action: MailboxActionKey) => {
  const kind = getFolderKind(action)
  return kind ? (choices[`folder ${kind}`] ?? '') : ''
}

const MOVE_ACTIONS: readonly MailboxActionKey[] = ['move', 'archive', 'junk', 'trash']

/** Returns whether the user must accept a risk first. */
export const needsConsent = (choices: PermissionChoices, action: MailboxActionKey) => {
  const mode = getMode(choices, action)
  return mode !== 'off' && (mode === 'automatic' || MOVE_ACTIONS.includes(action))
}

/** Returns whether the user has already accepted the risk of exactly this setting. */
export function hasConsent(
  settings: InboxSettings,
  choices: PermissionChoices,
  action: MailboxActionKey,
): boolean {
  const saved = getInitialChoices(settings)
  return (
    settings.consent_valid[action] === true &&
    getMode(choices, action) === getMode(saved, action) &&
    getFolder(choices, action) === getFolder(saved, action)
  )
}

/** Labels of the actions that still need a folder or a consent before the choices can be saved. */
export function findMissing(settings: InboxSettings, choices: PermissionChoices) {
  const actions = getSupportedActions(settings.allowed_actions)
  const getLabels = (isIncluded: (action: MailboxActionKey) => boolean) =>
    actions.filter(isIncluded).map((action) => getActionDetails(action).label)
  return {
    folders: getLabels(
      (action) =>
        getFolderKind(action) !== undefined &&
        getMode(choices, action) !== 'off' &&
        getFolder(choices, action) === '',
    ),
    consents: getLabels(
      (action) =>
        needsConsent(choices, action) &&
        !hasConsent(settings, choices, action) &&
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

/** Microsoft only allows reading this inbox. */
export const isBlocked = (settings: InboxSettings, action: MailboxActionKey) =>
  settings.provider === 'outlook' && !settings.can_manage_mailbox && CHANGES_MAIL.includes(action)

export async function savePermissions(
  settings: InboxSettings,
  choices: PermissionChoices,
): Promise<InboxSettings> {
  const getChoices = (prefix: string) =>
    Object.fromEntries(
      Object.entries(choices).flatMap(([name, value]) =>
        name.startsWith(prefix) && value !== undefined ? [[name.slice(prefix.length), value]] : [],
      ),
    )
  const accepted = getChoices('accepts ')
  const { settings: saved } = await requestMailbox(
    path`/inbox/${settings.connection_uuid}/settings`,
    {
      ...settingsResponse,
      method: 'PUT',
      json: {
        ...settings,
        permissions: { ...getSavedModes(settings), ...getChoices('mode ') },
        folders: { ...settings.folders, ...getChoices('folder ') },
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
