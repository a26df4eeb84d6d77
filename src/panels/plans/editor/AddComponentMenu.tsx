import { use } from 'react'
import { Button, Menu } from '../../../kit/ui/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import type { PlanItem } from '../entryRecords.ts'

interface AddComponentMenuProps {
  item: PlanItem
  /** Word for a component of this entry, such as "recipe." */
  componentNoun: string
  canAttachFiles: boolean
  onAdd: () => void
  /** Opens the dialog that adds a component from a URL, or a copy of an existing one. */
  onAttach: () => void
}

/** Menu for adding a component or a file to an entry that is already saved. */
export function AddComponentMenu({
  item,
  componentNoun,
  canAttachFiles,
  onAdd,
  onAttach,
}: AddComponentMenuProps) {
  const attachments = use(AttachmentsContext)
  return (
    <Menu
      label={`Add a ${componentNoun}`}
      trigger={(trigger) => (
        <Button {...trigger} size="small" icon="add" data-panel-field="addRecipeAction">
          Add
        </Button>
      )}
      items={[
        { label: `Add new ${componentNoun}`, onSelect: onAdd },
        { label: `Attach ${componentNoun} from URL`, onSelect: onAttach },
        { label: `Add from existing ${componentNoun}s`, onSelect: onAttach },
        canAttachFiles && {
          label: 'Attach document or file',
          onSelect: () => attachments?.attach(getAttachTargetForPlanEntry(item)),
        },
      ]}
    />
  )
}
