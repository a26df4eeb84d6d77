import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, useToast } from '../../../kit/ui/index.ts'
import { useRequestQueue } from '../useRequestQueue.ts'
import type { EntryListProps } from './EntryListToolbar.tsx'
import {
  archiveOrRestorePreferenceEntry,
  type EntryKind,
  type ListStatus,
  type SenderRule,
} from './preferences.ts'

interface EntryActionOptions {
  kind: EntryKind
  /** Name of this kind of entry in messages, for example "Sender rule". */
  entryLabel: string
  /** Status of the listed entries. */
  status: ListStatus
  onSaved: EntryListProps['onSaved']
}

/** Saves, archives and restores the sender rules or priority watches of a list. */
export function useEntryActions({ kind, entryLabel, status, onSaved }: EntryActionOptions) {
  const archiveAction = useActionRunner()
  const queueRequest = useRequestQueue()
  const toast = useToast(3000)

  /** Runs the request that saves an entry, shows a message, and reloads the lists. */
  async function saveAndReload(sendRequest: () => Promise<unknown>, successMessage: string) {
    await sendRequest()
    toast(successMessage)
    await onSaved()
  }

  /** What users can do with a listed entry. */
  const verb: 'archive' | 'restore' = status === 'active' ? 'archive' : 'restore'
  const getActionName = (entry: ArchivableEntry) => `${verb} ${entry.id}`

  return {
    saveAndReload,
    archiveAction,
    verb,
    isArchivingOrRestoring: (entry: ArchivableEntry) => archiveAction.isBusy(getActionName(entry)),
    /** Doesn't ask for confirmation, because nothing is lost. */
    archiveOrRestore(entry: ArchivableEntry, entryName: string) {
      const sendRequest = () =>
        queueRequest(() => archiveOrRestorePreferenceEntry(kind, entry, verb))
      void archiveAction.run(getActionName(entry), entryName, () =>
        saveAndReload(sendRequest, `${entryLabel} ${verb}d.`),
      )
    },
  }
}

type ArchivableEntry = Pick<SenderRule, 'id' | 'version'>

interface ArchiveOrRestoreButtonProps {
  entry: ArchivableEntry
  entryName: string
  entryActions: ReturnType<typeof useEntryActions>
}

/** Archives an entry or, in the list of archived entries, restores it. */
export const ArchiveOrRestoreButton = ({
  entry,
  entryName,
  entryActions,
}: ArchiveOrRestoreButtonProps) => (
  <Button
    tone="quiet"
    size="small"
    busy={entryActions.isArchivingOrRestoring(entry)}
    hidesRow
    onClick={() => entryActions.archiveOrRestore(entry, entryName)}
  >
    {entryActions.verb === 'archive' ? 'Archive' : 'Restore'}
  </Button>
)
