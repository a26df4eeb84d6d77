import { useRef, useState, type FormEvent } from 'react'
import { FileLibraryPicker, type FileRecord } from '../../../files/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog, RadioField, TextField } from '../../../kit/ui/index.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { AttachmentFields, toLinkFields } from './AttachmentFields.tsx'
import { attachFileOrLinkToPlan, type PlanAttachTarget } from './requests.ts'

interface AttachmentDialogProps {
  openedPlan: OpenPlan
  target: PlanAttachTarget
  threadId: number | null
  onClose: () => void
  toast: (text: string) => void
}

/** Attaches a file or a link to a plan or one of its entries. */
export function PlanAttachmentDialog(props: AttachmentDialogProps) {
  const { openedPlan, target, threadId, onClose, toast } = props
  const { plan, resources } = openedPlan
  const [kind, setKind] = useState('file')
  const [isChoosingFile, setChoosingFile] = useState(false)
  /** The file to attach, from its selection until the request has ended. Null for a link. */
  const chosenFile = useRef<FileRecord | null>(null)
  const attach = async (values: typeof BLANK) => {
    const file = chosenFile.current
    try {
      await attachFileOrLinkToPlan(plan.id, target, threadId, {
        ...toLinkFields(values),
        ...(file ? { file_id: file.id } : { external_url: values.resourceUrl.trim() }),
      })
    } finally {
      chosenFile.current = null
    }
    const name = file ? file.title || file.name : 'the link'
    toast(`Attached ${name} to ${target.label}.`)
    await resources.reload()
    return BLANK
  }
  const form = useForm(BLANK, attach, { createsRecord: true, onSaved: onClose })
  const showFilePicker = async (event?: FormEvent) => {
    event?.preventDefault()
    setChoosingFile(true)
    return false
  }
  const attachFile = (file: FileRecord) => {
    chosenFile.current = file
    setChoosingFile(false)
    void form.submit()
  }
  const linkLabel = form.saving ? 'Attaching…' : 'Attach link'
  const isFile = kind === 'file'
  return (
    <>
      <EditFormDialog
        // For a file, the submit button only opens the file picker. Choosing a file submits the form.
        form={isFile ? { ...form, submit: showFilePicker } : form}
        title={`Attach to ${target.label}`}
        saveLabel={isFile ? 'Choose file…' : linkLabel}
        canSave={isFile || form.values.resourceUrl.trim() !== ''}
        noValidate
        onClose={onClose}
      >
        <RadioField
          label="What to attach"
          hideLabel
          value={kind}
          onChange={setKind}
          options={KINDS}
        />
        {!isFile && (
          <TextField
            label="URL"
            type="url"
            placeholder="https://…"
            {...form.field('resourceUrl')}
          />
        )}
        <AttachmentFields form={form} />
      </EditFormDialog>
      {isChoosingFile && (
        <FileLibraryPicker
          isOpen
          title={`Attach file to ${target.label}`}
          onClose={() => setChoosingFile(false)}
          onSelect={attachFile}
        />
      )}
    </>
  )
}

const BLANK = { resourceRole: 'reference', resourceLabel: '', resourceUrl: '' }

const KINDS = [
  { value: 'file', label: 'Existing file' },
  { value: 'url', label: 'External URL' },
]
