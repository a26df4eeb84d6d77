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
 * Attaches a link or a file to a plan or one of its entries. For a link, the dialog's button submits
 * the form. For a file, it opens the file picker, and choosing a file submits the form.
 */
export function PlanAttachmentDialog(props: AttachmentDialogProps) {
  const { target, onClose } = props
  const [kind, setKind] = useState('file')
  const [isFilePickerOpen, setFilePickerOpen] = useState(false)
  const { form, attachFile } = useAttachmentForm(props)
  const isFile = kind === 'file'
  const linkLabel = form.saving ? 'Attaching…' : 'Attach link'

  const openFilePicker = async (event?: FormEvent) => {
    event?.preventDefault()
    setFilePickerOpen(true)
    // `submit` has to return whether the form was saved.
    return false
  }
  return (
    <>
      <EditFormDialog
        form={isFile ? { ...form, submit: openFilePicker } : form}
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
      {isFilePickerOpen && (
        <FileLibraryPicker
          isOpen
          title={`Attach file to ${target.label}`}
          onClose={() => setFilePickerOpen(false)}
          onSelect={(file) => {
            setFilePickerOpen(false)
            void attachFile(file)
          }}
        />
      )}
    </>
  )
}

/**
 * Submitting the form attaches the link in its "URL" field. `attachFile` also submits it, but attaches
 * this file instead.
 */
function useAttachmentForm({
  openedPlan,
  target,
  threadId,
  onClose,
  toast,
}: AttachmentDialogProps) {
  const { plan, resources } = openedPlan
  /**
   * The file that `attachFile` attaches, or null for a link. It's in a ref, because `form.submit` has
   * no parameter for it, and would still use the previous state right after a change.
   */
  const submittedFile = useRef<FileRecord | null>(null)
  const form = useForm(
    BLANK,
    async (values) => {
      const file = submittedFile.current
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
  return {
    form,
    async attachFile(file: FileRecord) {
      submittedFile.current = file
      await form.submit()
      // If this has failed, the dialog is still open, and the user may attach a link next.
      submittedFile.current = null
    },
  }
}

const BLANK = { resourceRole: 'reference', resourceLabel: '', resourceUrl: '' }

const KINDS = [
  { value: 'file', label: 'Existing file' },
  { value: 'url', label: 'External URL' },
]
