import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog } from '../../../kit/ui/index.ts'
import type { PlanResource } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { AttachmentFields, toLinkFields, type AttachmentValues } from './AttachmentFields.tsx'
import { updatePlanAttachment } from './requests.ts'

interface EditAttachmentDialogProps {
  openedPlan: OpenPlan
  resource: PlanResource
  threadId: number | null
  onClose: () => void
  toast: (text: string) => void
}

/** Changes the role and the label of a file or link that is attached to a plan. */
export function EditAttachmentDialog(props: EditAttachmentDialogProps) {
  const { openedPlan, resource, threadId, onClose, toast } = props
  const { plan, resources } = openedPlan
  /**
   * Returns the latest version of the attachment, since someone else may have changed it after the
   * dialog was opened.
   */
  const getLatestResource = () => {
    const { plan_resources = [], node_resources = {} } = resources.data ?? {}
    const all = [...plan_resources, ...Object.values(node_resources).flat()]
    return all.find(({ id }) => id === resource.id) ?? resource
  }
  const form = useForm<AttachmentValues>(
    {
      resourceRole: resource.link_role || 'reference',
      resourceLabel: resource.label,
    },
    async (values) => {
      await updatePlanAttachment(plan.id, getLatestResource(), threadId, toLinkFields(values))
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
