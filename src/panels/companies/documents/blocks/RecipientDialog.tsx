import { useState } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { EditFormDialog, TextField } from '../../../../kit/ui/index.ts'
import type { Recipient } from '../records.ts'
import { RecipientPicker, type RecipientSource } from './RecipientPicker.tsx'
import type { BlockActions } from './BlockActions.ts'

interface RecipientDialogProps {
  blockActions: BlockActions
  /** Id of the "Prepared for" block. */
  blockId: number
  /** Where the user first wants to look for the recipient, such as the contacts. */
  initialSource: RecipientSource
  /** The recipient that the block currently displays. */
  displayedRecipient: Recipient
  onClose: () => void
}

/** Form for the recipient in a "Prepared for" block of a document or template. */
export function RecipientDialog(props: RecipientDialogProps) {
  const { blockActions, blockId, initialSource, displayedRecipient, onClose } = props
  // Keep the recipient from when the dialog was opened. During a save, the block already displays
  // the new details, although the save may still fail.
  const [initialRecipient] = useState(displayedRecipient)
  const form = useForm(
    initialRecipient,
    async (prepared_for) => {
      await blockActions.patchBlock(blockId, ({ config }) => ({
        config: { ...config, prepared_for },
      }))
      return prepared_for
    },
    { onSaved: onClose },
  )
  return (
    <EditFormDialog
      form={form}
      title="Prepared for"
      saveLabel={blockActions.isDocument ? 'Use these details' : 'Save'}
      onClose={onClose}
    >
      <RecipientPicker
        companyId={blockActions.companyId}
        initialSource={initialSource}
        isExistingDocument={blockActions.isDocument}
        onPick={form.change}
      />
      <TextField label="Name" {...form.field('name')} />
      <TextField label="Property / address" {...form.field('address')} />
      <TextField label="Email" inputMode="email" {...form.field('email')} />
    </EditFormDialog>
  )
}
