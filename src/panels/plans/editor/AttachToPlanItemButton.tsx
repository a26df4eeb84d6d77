/*
 * Renders a button that passes the attach target of a saved entry to the attachments context, and
 * does nothing on a click while that context has no value.
 */
import { use } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import type { PlanItem } from '../entryRecords.ts'

export function AttachToPlanItemButton({ item }: { item: PlanItem }) {
  const actions = use(AttachmentsContext)
  return (
    <div>
      <Button
        size="small"
        icon="add"
        onClick={() => actions?.attach(getAttachTargetForPlanEntry(item))}
      >
        Attach a file or link
      </Button>
    </div>
  )
}
