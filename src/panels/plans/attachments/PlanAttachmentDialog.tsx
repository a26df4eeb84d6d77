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
  /**
   * The file that is being attached. Null for a link. It isn't a value of the form, because
   * `form.submit` would still send the previous value right after a change.
   */
  const chosenFile = useRef<FileRecord | null>(null)
  const sendAttachment = async (values: typeof BLANK) => {
    const file = chosenFile.current
    await attachFileOrLinkToPlan(plan.id, target, threadId, {
      ...toLinkFields(values),
      ...(file ? { file_id: file.id } : { external_url: values.resourceUrl.trim() }),
    })
    const name = file ? file.title || file.name : 'the link'
    toast(`Attached ${name} to ${target.label}.`)
    await resources.reload()
    return BLANK
  }
  const form = useForm(BLANK, sendAttachment, { createsRecord: true, onSaved: onClose })
  const openFilePicker = async (event?: FormEvent) => {
    event?.preventDefault()
    setChoosingFile(true)
    // Nothing has been saved yet.
    return false
  }
  /** For files, the submit button only opens the file picker. Choosing a file submits `form`. */
  const filePickerForm = { ...form, submit: openFilePicker }
  const handleFileChosen = async (file: FileRecord) => {
    setChoosingFile(false)
    chosenFile.current = file
    await form.submit()
    chosenFile.current = null
  }
  const linkLabel = form.saving ? 'Attaching…' : 'Attach link'
  const isFile = kind === 'file'
  return (
    <>
      <EditFormDialog
        form={isFile ? filePickerForm : form}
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
          onSelect={(file) => void handleFileChosen(file)}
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
