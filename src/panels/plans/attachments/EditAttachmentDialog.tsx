import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog } from '../../../kit/ui/index.ts'
import type { PlanResource } from '../linkedRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { AttachmentFields, toLinkFields, type AttachmentValues } from './AttachmentFields.tsx'
import { updatePlanAttachment } from './requests.ts'

interface EditAttachmentDialogProps {
  openedPlan: OpenedPlan
  resource: PlanResource
  threadId: number | null
  onClose: () => void
  toast: (text: string) => void
}

/** Changes the role and the label of a file or link that is attached to a plan. */
export function EditAttachmentDialog(props: EditAttachmentDialogProps) {
  const { openedPlan, threadId, onClose, toast } = props
  const { plan, resources } = openedPlan
  // Someone else may have changed the attachment after the dialog was opened. The form displays
  // these changes, except in fields that the user has edited.
  const resource = findResource(openedPlan, props.resource.id) ?? props.resource
  const form = useForm<AttachmentValues>(
    {
      resourceRole: resource.link_role || 'reference',
      resourceLabel: resource.label,
    },
    async (values) => {
      await updatePlanAttachment(plan.id, resource, threadId, toLinkFields(values))
      toast('Updated the plan attachment.')
      await resources.reload()
      return values
    },
    { onSaved: onClose },
  )
  return (
    <EditFormDialog
      form={form}
      title="Edit attachment"
      saveLabel={form.saving ? 'Saving…' : 'Save'}
      noValidate
      onClose={onClose}
    >
      <AttachmentFields form={form} />
    </EditFormDialog>
  )
}

function findResource({ resources }: OpenedPlan, id: PlanResource['id']): PlanResource | undefined {
  const { plan_resources = [], node_resources = {} } = resources.data ?? {}
  return [...plan_resources, ...Object.values(node_resources).flat()].find(
    (resource) => resource.id === id,
  )
}
