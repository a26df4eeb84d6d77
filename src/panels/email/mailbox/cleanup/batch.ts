import type { MailFolder, Permissions } from '../mailbox.ts'
import type { CleanupAction, CleanupGroup } from './cleanup.ts'

/**
 * Value of the option "Create a new folder…" in the menu of destinations. The service creates the
 * folder once the user has approved moving the emails.
 */
export const NEW_FOLDER = '__new'

/** What the settings of the mailbox allow, and where emails can be moved. */
export interface CleanupMailbox {
  folders: readonly MailFolder[]
  permissions: Permissions
  /** The folders to which emails are moved, by action, such as `archive`. */
  configuredFolders: Readonly<Record<string, string>>
}

/** The user's choices for the groups of emails that a scan of a folder has found. */
export interface BatchChoices {
  /**
   * Keys of the selected groups of emails, with the number of emails that each group contained when
   * it was selected.
   */
  selectedGroups: Readonly<Record<string, number>>
  /**
   * Emails that the user has excluded from the cleanup, so they stay in the folder. Maps the ID of
   * each email to the key of its group.
   */
  keptEmails: Readonly<Record<string, string>>
  /**
   * Actions and destinations that the user has chosen for individual groups instead of the
   * defaults.
   */
  overrides: Readonly<Record<string, GroupOverride>>
}

export interface GroupOverride {
  action?: CleanupAction | ''
  folder?: string
  /** Name of the folder to create, if `folder` is `NEW_FOLDER`. */
  newFolderName?: string
}

/** What happens to the emails of all groups for which the user hasn't chosen anything else. */
export interface BatchDefaults {
  action: CleanupAction
  destination: string
}

export interface BatchEntry {
  group: string
  action: CleanupAction
  destination: string
  destination_name?: string
}

export const NO_CHOICES: BatchChoices = { selectedGroups: {}, keptEmails: {}, overrides: {} }

/** Selects or deselects a group of emails. */
export const setGroupSelected = (
  choices: BatchChoices,
  { key, count }: CleanupGroup,
  isSelected: boolean,
): BatchChoices => ({
  ...choices,
  selectedGroups: isSelected
    ? { ...choices.selectedGroups, [key]: count }
    : omitKey(choices.selectedGroups, key),
})

export const changeGroupOverride = (
  choices: BatchChoices,
  groupKey: string,
  changes: GroupOverride,
): BatchChoices => ({
  ...choices,
  overrides: {
    ...choices.overrides,
    [groupKey]: { ...choices.overrides[groupKey], ...changes },
  },
})

/** Excludes an email from the cleanup, or includes it again. */
export const setEmailKept = (
  choices: BatchChoices,
  { id, groupKey }: { id: number; groupKey: string },
  isKept: boolean,
): BatchChoices => ({
  ...choices,
  keptEmails: isKept
    ? { ...choices.keptEmails, [id]: groupKey }
    : omitKey(choices.keptEmails, String(id)),
})

const omitKey = <Value>(record: Readonly<Record<string, Value>>, name: string) =>
  Object.fromEntries(Object.entries(record).filter(([other]) => other !== name))

export const isCleanupActionPermitted = (permissions: Permissions, action: CleanupAction) =>
  (permissions[action] ?? 'off') !== 'off'

/**
 * Returns whether the user can select a group of emails to clean up. A group that has neither a
 * sender nor a category could contain anything, so it can't be selected.
 */
export const canSelectCleanupGroup = ({ sender, category }: CleanupGroup) =>
  Boolean(sender || category)

/** The emails to move, as the service expects them. */
export type CleanupBatchRequest = ReturnType<typeof getCleanupBatch>['requestBody']

/**
 * Converts the user's choices to the request that prepares the cleanup. Also returns what the form
 * shows, such as the number of emails.
 */
export function getCleanupBatch(
  choices: BatchChoices,
  defaults: BatchDefaults,
  permissions: Permissions,
  configuredFolders: Readonly<Record<string, string>>,
) {
  const groupsToMove = getGroupsToMove(choices)
  const batchEntries = groupsToMove.map(({ key }) =>
    createBatchEntry(key, defaults, choices.overrides[key]),
  )
  const hasDestination = ({ action, destination, destination_name: name }: BatchEntry) =>
    action === 'move' ? Boolean(name ?? destination) : Boolean(configuredFolders[action])
  return {
    count: groupsToMove.reduce((sum, { count }) => sum + count, 0),
    entries: batchEntries,
    isValid:
      batchEntries.length > 0 &&
      batchEntries.every(
        (entry) => isCleanupActionPermitted(permissions, entry.action) && hasDestination(entry),
      ),
    requestBody: {
      // Unlike `selections`, this also contains groups of which the user keeps all emails.
      groups: Object.keys(choices.selectedGroups),
      action: defaults.action,
      destination: defaults.destination,
      selections: batchEntries,
      excluded: Object.keys(choices.keptEmails).map(Number),
    },
  }
}

/** Returns the selected groups with the number of emails that the user doesn't want to keep. */
function getGroupsToMove({ selectedGroups, keptEmails }: BatchChoices) {
  const keptCounts = new Map<string, number>()
  for (const key of Object.values(keptEmails)) keptCounts.set(key, (keptCounts.get(key) ?? 0) + 1)
  return Object.entries(selectedGroups)
    .map(([key, count]) => ({ key, count: count - (keptCounts.get(key) ?? 0) }))
    .filter(({ count }) => count > 0)
}

function createBatchEntry(
  group: string,
  defaults: BatchDefaults,
  { action, folder, newFolderName = '' }: GroupOverride = {},
): BatchEntry {
  const entry = { group, action: action || defaults.action, destination: defaults.destination }
  // If there is a `destination_name`, the service creates this folder and ignores `destination`.
  if (folder === NEW_FOLDER) return { ...entry, destination_name: newFolderName.trim() }
  return folder ? { ...entry, destination: folder } : entry
}
