import { useRef, useState, type FormEvent } from 'react'
import { FileLibraryPicker, type FileRecord } from '../../../files/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import { EditFormDialog, RadioField, TextField } from '../../../kit/ui/index.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { AttachmentFields, toLinkFields } from './AttachmentFields.tsx'
import { attachFileOrLinkToPlan, type PlanAttachTarget } from './requests.ts'

interface AttachmentDialogProps {
  openedPlan: OpenedPlan
  target: PlanAttachTarget
  threadId: number | null
  onClose: () => void
  toast: (text: string) => void
}

/**
 * Attaches a file or a link to a plan or one of its entries. A link is submitted with the form. For
 * a file, the submit button opens the file picker, and choosing a file attaches it.
 */
export function PlanAttachmentDialog(props: AttachmentDialogProps) {
  const { target, onClose } = props
  const [kind, setKind] = useState('file')
  const [isChoosingFile, setChoosingFile] = useState(false)
  const { form, attachFile } = useAttachmentForm(props)
  const isFile = kind === 'file'
  const linkLabel = form.saving ? 'Attaching…' : 'Attach link'

  const openFilePicker = async (event?: FormEvent) => {
    event?.preventDefault()
    setChoosingFile(true)
    // `submit` has to return whether the form was saved.
    return false
  }
  // The dialog's button submits its form. For a file, it only opens the file picker, and
  // `attachFile` then submits the real form.
  const dialogForm = isFile ? { ...form, submit: openFilePicker } : form
  return (
    <>
      <EditFormDialog
        form={dialogForm}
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
          onSelect={(file) => {
            setChoosingFile(false)
            void attachFile(file)
          }}
        />
      )}
    </>
  )
}

/** Returns the form, which attaches a link, and a function that attaches a file instead. */
function useAttachmentForm({
  openedPlan,
  target,
  threadId,
  onClose,
  toast,
}: AttachmentDialogProps) {
  const { plan, resources } = openedPlan
  /**
   * The file that is being attached. Null for a link. It isn't a value of the form, because
   * `form.submit` would still send the previous value right after a change.
   */
  const chosenFile = useRef<FileRecord | null>(null)
  const form = useForm(
    BLANK,
    async (values) => {
      const file = chosenFile.current
      await attachFileOrLinkToPlan(plan.id, target, threadId, {
        ...toLinkFields(values),
        ...(file ? { file_id: file.id } : { external_url: values.resourceUrl.trim() }),
      })
      const name = file ? file.title || file.name : 'the link'
      toast(`Attached ${name} to ${target.label}.`)
      await resources.reload()
      return BLANK
    },
    { createsRecord: true, onSaved: onClose },
  )
  const attachFile = async (file: FileRecord) => {
    chosenFile.current = file
    await form.submit()
    // If this has failed, the dialog is still open, and the user may attach a link next.
    chosenFile.current = null
  }
  return { form, attachFile }
}

const BLANK = { resourceRole: 'reference', resourceLabel: '', resourceUrl: '' }

const KINDS = [
  { value: 'file', label: 'Existing file' },
  { value: 'url', label: 'External URL' },
]
