/*
 * Collects a recipient and, for a template with price tiers, the tier to show, and generates a
 * document from them. The form starts with the recipient found in the template's blocks. A pick in
 * the recipient picker goes through `form.change`, so it fills the same values that the three text
 * fields edit. The tier is kept in separate state and is read when the form is submitted. The
 * result waits in a ref until `onSaved` hands it to the parent.
 */
import { useRef, useState } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { Chip, Chips, EditFormDialog, HintText, TextField } from '../../../../kit/ui/index.ts'
import { getRecipientFromBlocks } from '../blocks/blocks.ts'
import { RecipientPicker } from '../blocks/RecipientPicker.tsx'
import type { OpenTemplate } from '../records.ts'
import { generateDocument, type CreatedDocument } from './templates.ts'

interface CreateDocumentDialogProps {
  companyId: number
  template: OpenTemplate
  onCreated: (document: CreatedDocument) => void
  onClose: () => void
}

/**
 * `as const` keeps the literal values, because the type of the `tier` state below is derived from
 * them.
 */
const PRICE_TIERS = [
  { value: null, label: 'All' },
  { value: 'good', label: 'Good' },
  { value: 'better', label: 'Better' },
  { value: 'best', label: 'Best' },
] as const

/** Dialog that creates a document for one customer from a template. */
export function CreateDocumentDialog({
  companyId,
  template,
  onCreated,
  onClose,
}: CreateDocumentDialogProps) {
  // The initializer runs in the first render only, so a template that changes while the dialog is
  // open doesn't replace the starting values.
  const [initialRecipient] = useState(() => getRecipientFromBlocks(template.blocks))
  /** The price tier that the document shows, or null for all of them. */
  const [tier, setTier] = useState<(typeof PRICE_TIERS)[number]['value']>(null)
  const hasPriceTiers = template.blocks.some(({ block_type }) => block_type === 'tiered_options')
  /** Kept here for `onSaved`, because `useForm` only passes the values of the form to it. */
  const createdDocument = useRef<CreatedDocument | null>(null)
  const form = useForm(
    initialRecipient,
    async (recipient) => {
      // A chosen tier counts only while the template has a `tiered_options` block. With "good"
      // chosen and no such block left, null is passed.
      const shownTier = hasPriceTiers ? tier : null
      createdDocument.current = await generateDocument(companyId, template, recipient, shownTier)
      return recipient
    },
    {
      createsRecord: true,
      // The ref is null until a document has been generated, so the check keeps `onCreated` from
      // being called without one.
      onSaved: () => createdDocument.current && onCreated(createdDocument.current),
      checks: { name: 'Add a client name first.' },
    },
  )
  return (
    <EditFormDialog
      form={form}
      title="Create a document"
      saveLabel={form.saving ? 'Generating…' : 'Generate document'}
      onClose={onClose}
    >
      <HintText>Prepared for — fill from</HintText>
      <RecipientPicker
        companyId={companyId}
        initialSource="manual"
        isExistingDocument={false}
        onPick={form.change}
      />
      <TextField label="Client name" {...form.field('name')} />
      <TextField label="Property / address" {...form.field('address')} />
      <TextField label="Client email" inputMode="email" {...form.field('email')} />
      {hasPriceTiers && (
        <>
          <HintText>Option to show</HintText>
          <Chips role="group" aria-label="Option to show">
            {PRICE_TIERS.map(({ value, label }) => (
              <Chip
                key={label}
                label={label}
                pressed={value === tier}
                disabled={form.saving}
                onClick={() => setTier(value)}
              />
            ))}
          </Chips>
        </>
      )}
      <HintText>
        Or ask QV in chat — “make an estimate for {form.values.name.trim() || '…'}” — and it fills
        and generates the same way.
      </HintText>
    </EditFormDialog>
  )
}
