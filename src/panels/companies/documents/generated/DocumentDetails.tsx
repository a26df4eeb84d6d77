import { useStore } from '../../../../kit/data/index.ts'
import { Section } from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { SectionHost } from '../blocks/SectionHost.ts'
import { getDocumentRecipient, type WorkingCopy } from './workingCopy.ts'

interface DocumentDetailsProps {
  copy: WorkingCopy
  host: SectionHost
  locked: boolean
}

/** Number, date and recipient of a document, wherever they appear in it. */
export function DocumentDetails({ copy, host, locked }: DocumentDetailsProps) {
  const details = useStore(copy.store, ({ document }) => ({
    number: document.doc_number,
    date: document.editor.vars.date ?? '',
    ...getDocumentRecipient(document),
  }))
  const field = (name: keyof typeof details, label: string, onCommit: (text: string) => void) => (
    <SaveOnBlurField
      host={host}
      name={`detail ${name}`}
      label={label}
      value={details[name]}
      disabled={locked}
      onCommit={onCommit}
    />
  )
  return (
    <Section title="Document details" collapsible="phone">
      <div className="qv-document-details">
        {field('number', 'Document number', (doc_number) => copy.change({ doc_number }))}
        {field('date', 'Document date', copy.setDate)}
        {field('name', 'Recipient name', (name) => copy.setRecipient({ name }))}
        {field('address', 'Recipient address', (address) => copy.setRecipient({ address }))}
        {field('email', 'Recipient email', (email) => copy.setRecipient({ email }))}
      </div>
    </Section>
  )
}
