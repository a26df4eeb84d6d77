import { path } from '../../../../lib/urls.ts'
import { actionsIn, factsOf, type MailboxActionKey } from '../actions.tsx'
import {
  answersSettings,
  manageEmail,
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

export const kindOf = (action: MailboxActionKey) => factsOf(action).folder as FolderKind | undefined

/** Initial values of the form. `defaults` are suggestions for folders that were never chosen. */
export function choicesOf(
  settings: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
): PermissionChoices {
  const folders = { ...defaults, ...settings.folders }
  const choices: Record<string, unknown> = { writing_style: settings.writing_style }
  for (const [action, mode] of Object.entries(savedModes(settings)))
    choices[`mode ${action}`] = mode
  // Without a suggestion, a folder that was never chosen stays undefined. If it were saved as
  // empty, later suggestions would be ignored.
  for (const kind of KINDS) choices[`folder ${kind}`] = folders[kind]
  return choices as PermissionChoices
}

const savedModes = ({ saved_permissions, permissions }: InboxSettings) =>
  saved_permissions ?? permissions

/** Returns whether there are suggested folders. They don't apply until they are saved. */
export const hasSuggestions = (
  { folders }: InboxSettings,
  defaults: Readonly<Record<string, string>> = {},
) => KINDS.some((kind) => defaults[kind] && folders[kind] === undefined)

const modeOf = (choices: PermissionChoices, action: MailboxActionKey): PermissionMode =>
  choices[`mode ${action}`] ?? 'off'

const folderOf = (choices: PermissionChoices, action: MailboxActionKey) => {
  const kind = kindOf(action)
  return kind ? (choices[`folder ${kind}`] ?? '') : ''
}

const MOVES: readonly MailboxActionKey[] = ['move', 'archive', 'junk', 'trash']

/** Returns whether the user must accept a risk first. */
export const needsConsent = (choices: PermissionChoices, action: MailboxActionKey) => {
  const mode = modeOf(choices, action)
  return mode !== 'off' && (mode === 'automatic' || MOVES.includes(action))
}

/** Returns whether the user has already accepted the risk of exactly this setting. */
export function hasConsent(
  settings: InboxSettings,
  choices: PermissionChoices,
  action: MailboxActionKey,
): boolean {
  const saved = choicesOf(settings)
  return (
    settings.consent_valid[action] === true &&
    modeOf(choices, action) === modeOf(saved, action) &&
    folderOf(choices, action) === folderOf(saved, action)
  )
}

/** Labels of the actions that still need a folder or a consent before the choices can be saved. */
export function missingIn(settings: InboxSettings, choices: PermissionChoices) {
  const actions = actionsIn(settings.allowed_actions)
  const labels = (wanted: (action: MailboxActionKey) => boolean) =>
    actions.filter(wanted).map((action) => factsOf(action).label)
  return {
    folders: labels(
      (action) =>
        kindOf(action) !== undefined &&
        modeOf(choices, action) !== 'off' &&
        folderOf(choices, action) === '',
    ),
    consents: labels(
      (action) =>
        needsConsent(choices, action) &&
        !hasConsent(settings, choices, action) &&
        !choices[`accepts ${action}`],
    ),
  }
}

const CHANGES_MAIL: readonly MailboxActionKey[] = [...MOVES, 'draft', 'mark_read', 'mark_unread']

/** Microsoft only allows reading this inbox. */
export const isBlocked = (settings: InboxSettings, action: MailboxActionKey) =>
  settings.provider === 'outlook' && !settings.can_manage_mailbox && CHANGES_MAIL.includes(action)

export async function savePermissions(
  settings: InboxSettings,
  choices: PermissionChoices,
): Promise<InboxSettings> {
  const of = (start: string) =>
    Object.fromEntries(
      Object.entries(choices).flatMap(([name, value]) =>
        name.startsWith(start) && value !== undefined ? [[name.slice(start.length), value]] : [],
      ),
    )
  const accepted = of('accepts ')
  const { settings: saved } = await manageEmail(path`/inbox/${settings.connection_uuid}/settings`, {
    ...answersSettings,
    method: 'PUT',
    json: {
      ...settings,
      permissions: { ...savedModes(settings), ...of('mode ') },
      folders: { ...settings.folders, ...of('folder ') },
      writing_style: choices.writing_style,
      ...(Object.keys(accepted).length > 0 && { consent_acceptances: accepted }),
      ...(choices.restart_monitoring !== undefined && {
        restart_monitoring: choices.restart_monitoring,
      }),
    },
  })
  return saved
}
