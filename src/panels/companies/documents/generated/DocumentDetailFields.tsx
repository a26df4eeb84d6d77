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

/**
 * Fields for the number, date and recipient of a document. Changing the recipient here changes it
 * in all sections.
 */
export function DocumentDetailFields({ copy, host, locked }: DocumentDetailsProps) {
  const details = useStore(copy.store, ({ document }) => ({
    number: document.doc_number,
    date: document.editor.vars.date ?? '',
    ...getDocumentRecipient(document),
  }))
  const renderField = (
    name: keyof typeof details,
    label: string,
    onCommit: (text: string) => void,
  ) => (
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
        {renderField('number', 'Document number', (doc_number) => copy.change({ doc_number }))}
        {renderField('date', 'Document date', copy.setDate)}
        {renderField('name', 'Recipient name', (name) => copy.setRecipient({ name }))}
        {renderField('address', 'Recipient address', (address) => copy.setRecipient({ address }))}
        {renderField('email', 'Recipient email', (email) => copy.setRecipient({ email }))}
      </div>
    </Section>
  )
}
