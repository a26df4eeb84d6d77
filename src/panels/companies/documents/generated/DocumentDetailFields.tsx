import { useStore } from '../../../../kit/data/index.ts'
import { Section } from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { SectionActions } from '../blocks/SectionActions.ts'
import { getDocumentRecipient, type WorkingCopy } from './workingCopy.ts'

interface DocumentDetailsProps {
  workingCopy: WorkingCopy
  sectionActions: SectionActions
  locked: boolean
}

/**
 * Fields for the number, date and recipient of a document. Changing the recipient here changes it
 * in all sections.
 */
export function DocumentDetailFields({
  workingCopy,
  sectionActions,
  locked,
}: DocumentDetailsProps) {
  const details = useStore(workingCopy.store, ({ document }) => ({
    number: document.doc_number,
    date: document.editor.vars.date ?? '',
    ...getDocumentRecipient(document),
  }))
  const renderDocumentDetailField = (
    name: keyof typeof details,
    label: string,
    onCommit: (text: string) => void,
  ) => (
    <SaveOnBlurField
      sectionActions={sectionActions}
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
        {renderDocumentDetailField('number', 'Document number', (doc_number) =>
          workingCopy.change({ doc_number }),
        )}
        {renderDocumentDetailField('date', 'Document date', workingCopy.setDate)}
        {renderDocumentDetailField('name', 'Recipient name', (name) =>
          workingCopy.setRecipient({ name }),
        )}
        {renderDocumentDetailField('address', 'Recipient address', (address) =>
          workingCopy.setRecipient({ address }),
        )}
        {renderDocumentDetailField('email', 'Recipient email', (email) =>
          workingCopy.setRecipient({ email }),
        )}
      </div>
    </Section>
  )
}
