import { useState } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { EditFormDialog, TextField } from '../../../../kit/ui/index.ts'
import type { Recipient } from '../records.ts'
import { DOCUMENT_MESSAGES, RecipientPicker, TEMPLATE_MESSAGES } from './RecipientPicker.tsx'
import type { ChangeBlock, RecipientSource, SectionActions } from './SectionActions.ts'

interface RecipientDialogProps {
  sectionActions: SectionActions
  /** Id of the "Prepared for" section. */
  id: number
  /** Where the user first wants to look for the recipient, such as the contacts. */
  initialSource: RecipientSource
  /** The recipient that the section currently displays. */
  displayedRecipient: Recipient
  onClose: () => void
}

/** Form for the recipient in a "Prepared for" section of a document or template. */
export function RecipientDialog(props: RecipientDialogProps) {
  const { sectionActions, id, initialSource, displayedRecipient, onClose } = props
  // Keep the recipient from when the dialog was opened. During a save, the section already displays
  // the new details, although the save may still fail.
  const [initialRecipient] = useState(displayedRecipient)
  const form = useForm(
    initialRecipient,
    async (prepared_for) => {
      const changeRecipient: ChangeBlock = ({ config }) => ({ config: { ...config, prepared_for } })
      await sectionActions.saveField(id, changeRecipient)
      return prepared_for
    },
    { onSaved: onClose },
  )
  return (
    <EditFormDialog
      form={form}
      title="Prepared for"
      saveLabel={sectionActions.isDocument ? 'Use these details' : 'Save'}
      onClose={onClose}
    >
      <RecipientPicker
        companyId={sectionActions.companyId}
        initialSource={initialSource}
        messages={sectionActions.isDocument ? DOCUMENT_MESSAGES : TEMPLATE_MESSAGES}
        onPick={form.change}
      />
      <TextField label="Name" {...form.field('name')} />
      <TextField label="Property / address" {...form.field('address')} />
      <TextField label="Email" inputMode="email" {...form.field('email')} />
    </EditFormDialog>
  )
}
