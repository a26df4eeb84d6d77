import type { Permissions } from '../mailbox.ts'
import type { CleanupAction, CleanupGroup } from './cleanup.ts'

/**
 * Value of the option "Create a new folder…". The service creates the folder once the user has
 * approved the batch.
 */
export const NEW_FOLDER = '__new'

/** The user's choices for the groups of a scan. */
export interface BatchChoices {
  /**
   * Keys of the selected groups, with the number of emails they contained when they were selected.
   */
  groups: Readonly<Record<string, number>>
  /** Ids of the emails that stay in the folder, with the key of their group. */
  kept: Readonly<Record<string, string>>
  /** Groups with their own action or destination. */
  overrides: Readonly<Record<string, GroupOverride>>
}

export interface GroupOverride {
  action?: CleanupAction | ''
  folder?: string
  /** Name of the folder to create, if `folder` is `NEW_FOLDER`. */
  name?: string
}

/** Action and destination of all groups that don't have their own. */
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

export const NO_CHOICES: BatchChoices = { groups: {}, kept: {}, overrides: {} }

export const isPermitted = (permissions: Permissions, action: CleanupAction) =>
  (permissions[action] ?? 'off') !== 'off'

/**
 * Returns whether the user can select a group. One with neither a sender nor a category could
 * contain anything, so it can't be selected.
 */
export const canSelectGroup = ({ sender, category }: CleanupGroup) => Boolean(sender || category)

/**
 * Turns the user's choices into a request. Also returns what the form shows, such as the number of
 * emails.
 */
export function getCleanupBatch(
  { groups, kept, overrides }: BatchChoices,
  defaults: BatchDefaults,
  permissions: Permissions,
  configuredFolders: Readonly<Record<string, string>>,
) {
  const keptCounts = new Map<string, number>()
  for (const group of Object.values(kept)) keptCounts.set(group, (keptCounts.get(group) ?? 0) + 1)
  const remainingGroups = Object.entries(groups)
    .map(([group, count]) => ({ group, count: count - (keptCounts.get(group) ?? 0) }))
    .filter(({ count }) => count > 0)
  const entries = remainingGroups.map(({ group }): BatchEntry => {
    const { action, folder = '', name = '' } = overrides[group] ?? {}
    const isNew = folder === NEW_FOLDER
    return {
      group,
      action: action || defaults.action,
      destination: isNew || !folder ? defaults.destination : folder,
      ...(isNew && { destination_name: name.trim() }),
    }
  })
  const hasDestination = ({ action, destination, destination_name: name }: BatchEntry) =>
    action === 'move' ? Boolean(name ?? destination) : Boolean(configuredFolders[action])
  return {
    count: remainingGroups.reduce((sum, { count }) => sum + count, 0),
    entries,
    isValid:
      entries.length > 0 &&
      entries.every((entry) => isPermitted(permissions, entry.action) && hasDestination(entry)),
    requestBody: {
      groups: Object.keys(groups),
      action: defaults.action,
      destination: defaults.destination,
      selections: entries,
      excluded: Object.keys(kept).map(Number),
    },
  }
}
