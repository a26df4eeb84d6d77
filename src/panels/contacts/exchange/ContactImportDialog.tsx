import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { ModalDialog } from '../../../kit/ui/index.ts'
import { contactExchangeRequest, readImportPreview, type ImportPreview } from './exchange.ts'
import { type ImportSource, ContactImportSourceForm } from './ContactImportSourceForm.tsx'
import { ContactImportReview } from './ContactImportReview.tsx'
import './exchange.css'

interface ImportDialogProps {
  personalOnly: boolean
  onClose: () => void
  /** Reloads the list of contacts. Also called if not all of them could be imported. */
  reloadContacts: () => unknown
}

/**
 * Dialog that imports contacts from a file or another address book. The user reviews them first.
 */
export function ContactImportDialog({ personalOnly, onClose, reloadContacts }: ImportDialogProps) {
  const [preview, setPreview] = useState<ImportPreview | null>(null)
  const [source, setSource] = useState<ImportSource>({
    kind: 'csv',
    file: null,
    visibility: 'personal',
  })
  const action = useActionRunner()
  /** All steps of the import share an action name, so that two of them never run at once. */
  const runStep = (step: () => Promise<void>) => action.run('import step', step)
  const loadContactImportPreview = () =>
    runStep(async () => {
      const form = new FormData()
      form.set('source', source.kind)
      form.set('visibility', personalOnly ? 'personal' : source.visibility)
      if (source.file) form.set('file', source.file)
      setPreview(await contactExchangeRequest('import-preview', form, readImportPreview))
    })
  return (
    <ModalDialog
      title="Bring in your contacts"
      size="large"
      busy={action.busy}
      backdropCloses={false}
      className="qv-contact-exchange"
      onClose={onClose}
    >
      <p>
        Choose a source, review the people, then save. Existing contacts keep their current details.
      </p>
      {preview ? (
        <ContactImportReview
          key={preview.token}
          preview={preview}
          action={action}
          runStep={runStep}
          reloadContacts={reloadContacts}
          onBack={() => {
            action.clearError()
            setPreview(null)
          }}
        />
      ) : (
        <ContactImportSourceForm
          source={source}
          personalOnly={personalOnly}
          action={action}
          onChange={(part) => setSource((current) => ({ ...current, ...part }))}
          onReview={loadContactImportPreview}
        />
      )}
    </ModalDialog>
  )
}
