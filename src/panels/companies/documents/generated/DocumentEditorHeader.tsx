import {
  Badge,
  Button,
  downloadFromService,
  Menu,
  Select,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import { path } from '../../../../lib/urls.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { BlockActions } from '../blocks/BlockActions.ts'
import type { OpenDocument } from '../records.ts'
import { getDocumentStatusBadge, getDocumentTypeLabel } from '../vocabulary.ts'
import { isDocumentLocked, type WorkingCopy } from './workingCopy.ts'

interface DocumentEditorHeaderProps {
  document: OpenDocument
  hasUnsavedChanges: boolean
  onTyping: BlockActions['onTyping']
  saving: boolean
  deleting: boolean
  onChange: WorkingCopy['change']
  onBack: () => void
  onSave: () => void
  onPrint: () => void
  onDelete: () => void
}

const STATUS_CHOICES = ['draft', 'final', 'void']

/**
 * Returns the statuses that the user can choose. If the document has another one, it is also listed,
 * but disabled.
 */
function getStatusOptions(currentStatus: string) {
  const options = STATUS_CHOICES.map((value) => ({
    value,
    label: getDocumentStatusBadge(value).label,
  }))
  if (STATUS_CHOICES.includes(currentStatus)) return options
  const { label } = getDocumentStatusBadge(currentStatus)
  return [...options, { value: currentStatus, label, disabled: true }]
}

/** The name, type, and status of a document, and buttons to save, print, and delete it. */
export function DocumentEditorHeader(props: DocumentEditorHeaderProps) {
  const { document, hasUnsavedChanges, saving, deleting } = props
  const { onTyping, onChange, onBack, onSave, onPrint, onDelete } = props
  const isPhone = useIsPhone()
  const { name, status, html, qv_file_id } = document
  const locked = isDocumentLocked(document)
  const canPrint = html !== '' && !hasUnsavedChanges && !saving
  const printHint = hasUnsavedChanges ? 'Save changes before printing.' : undefined
  // Phones only have room for either the document's type or, if there are unsaved changes, the save
  // button. "Print" is in the menu there.
  const showsType = !isPhone || !hasUnsavedChanges
  const showsSaveButton = !locked && (!isPhone || hasUnsavedChanges)
  return (
    <>
      <Button tone="quiet" size="small" data-qv-way-back="" onClick={onBack}>
        ‹ Contracts/Docs
      </Button>
      <SaveOnBlurField
        onTyping={onTyping}
        name="name"
        label="Document name"
        hideLabel
        neverEmpty
        value={name}
        disabled={locked}
        onSave={(newName) => onChange({ name: newName })}
      />
      {showsType && <Badge>{getDocumentTypeLabel(document.doc_type)}</Badge>}
      {hasUnsavedChanges && <span className="qv-document-unsaved">unsaved</span>}
      <Select
        aria-label="Document status"
        assistantFieldName="status"
        value={status}
        disabled={saving || locked}
        options={getStatusOptions(status)}
        onChange={(next) => onChange({ status: next })}
      />
      <div className="qv-document-actions">
        {!isPhone && (
          <Button
            tone="quiet"
            size="small"
            disabled={!canPrint}
            title={printHint}
            onClick={onPrint}
          >
            Print / Save PDF
          </Button>
        )}
        {showsSaveButton && (
          <Button
            // Buttons of this type can be clicked again while they are busy.
            type="submit"
            tone="primary"
            size="small"
            busy={saving}
            disabled={!hasUnsavedChanges || !name.trim()}
            onClick={onSave}
          >
            {saving ? 'Saving…' : 'Save changes'}
          </Button>
        )}
        <Menu
          label="Document actions"
          items={[
            isPhone && {
              label: 'Print / Save PDF',
              icon: 'file',
              note: printHint,
              disabled: !canPrint,
              onSelect: onPrint,
            },
            qv_file_id !== null && {
              label: 'Download',
              icon: 'download',
              onSelect: () => void downloadFromService(path`/api/files/${qv_file_id}/download`),
            },
            {
              label: 'Delete document',
              icon: 'delete',
              tone: 'danger',
              disabled: saving || deleting,
              onSelect: onDelete,
            },
          ]}
        />
      </div>
    </>
  )
}
