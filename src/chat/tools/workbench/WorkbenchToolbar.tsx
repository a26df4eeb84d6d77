import { FolderPlus } from 'lucide-react'
import { IconButton, Menu, Select } from '../../../kit/ui/index.ts'
import type { Workbench, WorkbenchState } from './createWorkbenchStore.ts'
import { toGroupSelectOption } from './WorkbenchEntryDetails.tsx'

interface WorkbenchToolbarProps {
  state: WorkbenchState
  workbench: Workbench
}

/** Lets the user show only one group of the conversation's work items, and add or rename groups. */
export function WorkbenchToolbar({ state, workbench }: WorkbenchToolbarProps) {
  const { record, selectedGroupId, isBusy, isLoading, form } = state
  const groups = record?.groups ?? []
  const renamableGroup = record?.selected ?? (groups.length === 1 ? groups[0] : undefined)
  // `isBusy` means that an action is running, such as renaming a group, and `isLoading` that the
  // record is loading. Some controls are only `aria-disabled` during one of them, so that they keep
  // the focus. The store ignores their actions until the request has ended.
  return (
    <div className="qv-workbench-toolbar">
      {/* Even with a single group, the user must be able to return to the whole conversation. */}
      {groups.length > 1 || selectedGroupId ? (
        <div>
          <span aria-hidden="true">Show</span>
          <Select
            aria-label="Filter conversation work"
            value={selectedGroupId}
            disabled={isBusy || form !== null}
            aria-disabled={isLoading}
            onChange={workbench.selectGroup}
            options={[
              { value: '', label: 'Whole conversation' },
              ...groups.map(toGroupSelectOption),
            ]}
          />
        </div>
      ) : (
        <span>This conversation</span>
      )}
      <IconButton
        icon="refresh"
        label="Refresh Workbench"
        busy={isLoading}
        aria-disabled={isBusy}
        onClick={() => void workbench.loadWorkbenchRecord()}
      />
      <Menu
        label="Organize work items"
        items={[
          {
            label: 'Add a work group',
            icon: <FolderPlus />,
            disabled: isBusy || form !== null,
            onSelect: () => workbench.openForm(null),
          },
          renamableGroup && {
            label: 'Rename this group',
            icon: 'edit',
            disabled: form !== null,
            onSelect: () => workbench.openForm(renamableGroup),
          },
        ]}
      />
    </div>
  )
}
