import { useStore } from '../../../../kit/data/index.ts'
import { Section } from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import { getDocumentRecipient } from './documentRecipient.ts'
import type { WorkingCopy } from './workingCopy.ts'

interface DocumentDetailsProps {
  workingCopy: WorkingCopy
  locked: boolean
}

/**
 * Fields for the number, date and recipient of a document. Changing the recipient here changes it
 * in all blocks.
 */
export function DocumentDetailFields({ workingCopy, locked }: DocumentDetailsProps) {
  const details = useStore(workingCopy.store, ({ document }) => ({
    number: document.doc_number,
    date: document.editor.vars.date ?? '',
    ...getDocumentRecipient(document),
  }))
  const fields: readonly {
    name: keyof typeof details
    label: string
    onSave: (text: string) => void
  }[] = [
    {
      name: 'number',
      label: 'Document number',
      onSave: (doc_number) => workingCopy.change({ doc_number }),
    },
    { name: 'date', label: 'Document date', onSave: workingCopy.setDate },
    {
      name: 'name',
      label: 'Recipient name',
      onSave: (name) => workingCopy.setRecipient({ name }),
    },
    {
      name: 'address',
      label: 'Recipient address',
      onSave: (address) => workingCopy.setRecipient({ address }),
    },
    {
      name: 'email',
      label: 'Recipient email',
      onSave: (email) => workingCopy.setRecipient({ email }),
    },
  ]
  return (
    <Section title="Document details" collapsible="phone">
      <div className="qv-document-details">
        {fields.map(({ name, label, onSave }) => (
          <SaveOnBlurField
            key={name}
            name={`detail ${name}`}
            label={label}
            value={details[name]}
            disabled={locked}
            onTyping={workingCopy.setTyping}
            onSave={onSave}
          />
        ))}
      </div>
    </Section>
  )
}
