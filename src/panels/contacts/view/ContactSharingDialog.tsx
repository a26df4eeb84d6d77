import { useState } from 'react'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import { CheckboxField, EditFormDialog, ListOrStatus, Notice } from '../../../kit/ui/index.ts'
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

interface SharingForm extends SharingChange {
  /**
   * Set by a save if some of the added people couldn't be notified. It's part of the form's values,
   * because `onSaved` only receives these.
   */
  warning: string | null
}

const NO_CHANGES: SharingForm = { added: [], removed: [], warning: null }

/**
 * Dialog in which the user chooses the team members who can see a personal contact. The form only
 * contains the people who are added or removed, so that the changes also apply if a colleague has
 * changed the list in the meantime.
 */
export function ContactSharingDialog({ contactId, name, onClose }: SharingDialogProps) {
  const sharing = useLoad(['contact sharing', contactId], (signal) =>
    loadContactSharing(contactId, signal),
  )
  const { candidates = [], sharedUserIds: savedUserIds = [] } = sharing.data ?? {}
  const [warning, setWarning] = useState<string | null>(null)

  const saveSharing = async (change: SharingChange): Promise<SharingForm> => {
    setWarning(null)
    const newUserIds = applySharingChange(savedUserIds, change)
    const newWarning = await saveContactSharing(contactId, newUserIds, savedUserIds)
    sharing.setData((loaded) => ({
      ...loaded,
      sharedUserIds: newUserIds.toSorted((a, b) => a - b),
    }))
    // Don't leave this to `onSaved`, which isn't called before the user has stopped typing.
    setWarning(newWarning)
    return { ...NO_CHANGES, warning: newWarning }
  }
  const form = useForm(NO_CHANGES, saveSharing, {
    onSaved(saved) {
      if (saved.warning === null) onClose()
    },
    // Makes the checkboxes read-only during the save. Added people are notified immediately, so the
    // selection can't be corrected anymore.
    createsRecord: true,
  })
  const selectedUserIds = applySharingChange(savedUserIds, form.values)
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
      <ListOrStatus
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
              value={selectedUserIds.includes(id)}
              readOnly={form.readOnly}
              onChange={() => form.change(toggleSharedPerson(savedUserIds, form.values, id))}
            />
          ))}
        </div>
      </ListOrStatus>
      {warning && <Notice tone="warning">{warning}</Notice>}
    </EditFormDialog>
  )
}
