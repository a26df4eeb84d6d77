import { useRef, useState } from 'react'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import { CheckboxField, EditFormDialog, ListStatusMessages, Notice } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import {
  loadContactSharing,
  saveContactSharing,
  toggleSharedPerson,
  applySharingChange,
  type SharingChange,
} from './sharing.ts'

interface SharingDialogProps {
  contactId: number
  name: string
  onClose: () => void
}

const NO_CHANGES: SharingChange = { added: [], removed: [] }

/**
 * Dialog in which the user chooses the team members who can see a personal contact. The form only
 * contains the people who are added or removed, so that the changes also apply if a colleague has
 * changed the list in the meantime.
 */
export function ContactSharingDialog({ contactId, name, onClose }: SharingDialogProps) {
  const sharing = useLoad(['contact sharing', contactId], (signal) =>
    loadContactSharing(contactId, signal),
  )
  const { candidates = [], current: savedIds = [] } = sharing.data ?? {}
  const [warning, setWarning] = useState<string | null>(null)
  /**
   * Whether the last save has returned a warning. The dialog then stays open. This is a ref, because
   * `onSaved` still sees the `warning` from before the save.
   */
  const hasWarning = useRef(false)
  const form = useForm(
    NO_CHANGES,
    async (change) => {
      setWarning(null)
      const newIds = applySharingChange(savedIds, change)
      const newWarning = await saveContactSharing(contactId, newIds, savedIds)
      sharing.setData((loaded) => ({ ...loaded, current: newIds.toSorted((a, b) => a - b) }))
      hasWarning.current = newWarning !== null
      setWarning(newWarning)
      return NO_CHANGES
    },
    // `createsRecord` makes the form read-only while saving. This is needed because added people
    // are notified immediately, so the selection can't be corrected anymore.
    {
      createsRecord: true,
      onSaved: () => {
        if (!hasWarning.current) onClose()
      },
    },
  )
  const selectedIds = applySharingChange(savedIds, form.values)
  return (
    <EditFormDialog
      form={form}
      title="Share contact"
      saveLabel="Save sharing"
      canSave={sharing.data !== undefined}
      onClose={onClose}
    >
      <strong>{name}</strong>
      <p>
        Selected staff can read this Personal contact in chat and in Shared With Me. The share is
        view-only and can be revoked here at any time.
      </p>
      <ListStatusMessages
        loadState={sharing}
        count={candidates.length}
        empty={{
          icon: 'person',
          title: 'There are no other active administrators or staff to share with.',
        }}
      >
        <div>
          {candidates.map(({ id, display_name, role, email }) => (
            <CheckboxField
              key={id}
              assistantFieldName={`share.${display_name}`}
              label={display_name}
              help={[titleCaseKey(role), email].filter(Boolean).join(' · ')}
              value={selectedIds.includes(id)}
              readOnly={form.readOnly}
              onChange={() => form.change(toggleSharedPerson(savedIds, form.values, id))}
            />
          ))}
        </div>
      </ListStatusMessages>
      {warning && <Notice tone="warning">{warning}</Notice>}
    </EditFormDialog>
  )
}
