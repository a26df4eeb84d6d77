import { useRef, useState } from 'react'
import { FileLibraryPicker, type FileRecord } from '../../../files/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  HelpTrigger,
  RadioField,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { PlanResource } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { attachFileOrLinkToPlan, updatePlanAttachment, type PlanAttachTarget } from './requests.ts'

interface AttachmentDialogProps {
  openedPlan: OpenPlan
  /**
   * The plan or entry to which a file or web page is attached or, to edit an attachment, the
   * attachment itself.
   */
  subject: PlanAttachTarget | PlanResource
  threadId: number | null
  onClose: () => void
  toast: (text: string) => void
}

const ROLES = ['source', 'generated', 'reference', 'handout'].map((value) => ({
  value,
  label: titleCaseKey(value),
}))

const KINDS = [
  { value: 'file', label: 'Existing file' },
  { value: 'url', label: 'External URL' },
]

export function PlanAttachmentDialog(props: AttachmentDialogProps) {
  const { openedPlan, subject, threadId, onClose, toast } = props
  const { plan, resources } = openedPlan
  const resource = 'revision' in subject ? subject : null
  const target = 'revision' in subject ? null : subject
  const [kind, setKind] = useState('file')
  const [isChoosing, setChoosing] = useState(false)
  const chosenFile = useRef<FileRecord | null>(null)
  const [initialValues] = useState({
    resourceRole: resource?.link_role || 'reference',
    resourceLabel: resource?.label ?? '',
    resourceUrl: '',
  })
  /**
   * Returns the latest version of the attachment, since someone else may have changed it after the
   * dialog was opened.
   */
  const getLatestResource = (openedResource: PlanResource) => {
    const { plan_resources = [], node_resources = {} } = resources.data ?? {}
    const all = [...plan_resources, ...Object.values(node_resources).flat()]
    return all.find(({ id }) => id === openedResource.id) ?? openedResource
  }
  const saveAttachment = async (values: typeof initialValues) => {
    const { resourceRole, resourceLabel, resourceUrl } = values
    const linkFields = { link_role: resourceRole, label: resourceLabel.trim() || null }
    const file = chosenFile.current
    try {
      if (resource)
        await updatePlanAttachment(plan.id, getLatestResource(resource), threadId, linkFields)
      else if (target)
        await attachFileOrLinkToPlan(plan.id, target, threadId, {
          ...linkFields,
          ...(file ? { file_id: file.id } : { external_url: resourceUrl.trim() }),
        })
    } finally {
      chosenFile.current = null
    }
    const name = file ? file.title || file.name : 'the link'
    toast(target ? `Attached ${name} to ${target.label}.` : 'Updated the plan attachment.')
    await resources.reload()
    return target ? initialValues : values
  }
  const form = useForm(initialValues, saveAttachment, {
    createsRecord: target !== null,
    onSaved: onClose,
  })
  const isFile = target !== null && kind === 'file'
  const { saving } = form
  function getSaveButtonLabel() {
    if (isFile) return 'Choose file…'
    if (target) return saving ? 'Attaching…' : 'Attach link'
    return saving ? 'Saving…' : 'Save'
  }
  return (
    <>
      <EditFormDialog
        form={
          isFile
            ? {
                ...form,
                async submit(event) {
                  event?.preventDefault()
                  setChoosing(true)
                  return false
                },
              }
            : form
        }
        title={target ? `Attach to ${target.label}` : 'Edit attachment'}
        saveLabel={getSaveButtonLabel()}
        canSave={!target || isFile || form.values.resourceUrl.trim() !== ''}
        noValidate
        onClose={onClose}
      >
        {target && (
          <RadioField
            label="What to attach"
            hideLabel
            value={kind}
            onChange={setKind}
            options={KINDS}
          />
        )}
        {target && !isFile && (
          <TextField
            label="URL"
            type="url"
            placeholder="https://…"
            {...form.field('resourceUrl')}
          />
        )}
        <SelectField
          label="Role"
          options={ROLES}
          {...form.field('resourceRole')}
          beside={
            <HelpTrigger title="About this link">
              Removing this link keeps the original file.
            </HelpTrigger>
          }
        />
        <TextField
          label="Display label (optional)"
          placeholder="Use the file name by default"
          maxLength={255}
          {...form.field('resourceLabel')}
        />
      </EditFormDialog>
      {isChoosing && target && (
        <FileLibraryPicker
          isOpen
          title={`Attach file to ${target.label}`}
          onClose={() => setChoosing(false)}
          onSelect={(file) => {
            chosenFile.current = file
            setChoosing(false)
            void form.submit()
          }}
        />
      )}
    </>
  )
}
