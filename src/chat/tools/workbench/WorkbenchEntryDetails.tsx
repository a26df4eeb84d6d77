import { SelectMenu } from '../../../kit/ui/index.ts'
import { formatEntryTime } from './mergeEntries.ts'
import { personaLabel } from './personaLabels.ts'
import type { WorkbenchAction, WorkbenchEntry, WorkbenchGroup } from './record.ts'
import { AsyncActionButton } from './AsyncActionButton.tsx'

/** What the entries of the workbench need for their actions. */
export interface EntryActions {
  threadId: number
  /** The groups that entries can be moved to. */
  groups: readonly WorkbenchGroup[]
  isAnyRequestRunning: boolean
  runAction: (action: WorkbenchAction) => Promise<void>
}

/**
 * Shows where an entry of the workbench comes from, how it was checked, and which group it belongs
 * to.
 */
export function WorkbenchEntryDetails({
  entry,
  actions,
}: {
  entry: WorkbenchEntry
  actions: EntryActions
}) {
  const { id, kind, relation, applied, text, creator_persona: persona } = entry
  const { threadId, groups, isAnyRequestRunning, runAction } = actions
  const time = formatEntryTime(entry)
  const checks = getVerificationText(entry)
  const canMarkApplied = id && relation === 'output' && kind === 'file' && !applied
  return (
    <div className="qv-workbench-details">
      {time && <p>{time}</p>}
      {persona && <p>By {personaLabel(persona)}</p>}
      {checks && <p>{checks}</p>}
      {text && <p>{text}</p>}
      {canMarkApplied && (
        <AsyncActionButton
          disabled={isAnyRequestRunning}
          onPress={() => runAction({ action: 'applied', entry_id: id })}
        >
          Mark applied
        </AsyncActionButton>
      )}
      {id && entry.thread_id === threadId && groups.length > 0 && (
        <SelectMenu
          label="Move to work item"
          value={entry.context_id ?? ''}
          disabled={isAnyRequestRunning}
          onChange={(group) =>
            void runAction({ action: 'move', entry_id: id, context_id: group || null })
          }
          options={[{ value: '', label: 'Unassigned' }, ...groups.map(toGroupSelectOption)]}
        />
      )}
    </div>
  )
}

export const toGroupSelectOption = ({ id, title }: { id: string; title: string }) => ({
  value: id,
  label: title,
})

function getVerificationText({ format_checked: isChecked, revision }: WorkbenchEntry): string {
  if (!isChecked) return ''
  if (revision?.verification_passed !== true) return 'File format checked'
  const isProject = revision.verification_scope === 'project_commands_plus_runtime_smoke'
  return `File format checked · ${isProject ? 'Project' : 'Structural'} checks passed`
}
