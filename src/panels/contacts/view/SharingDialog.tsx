import { useState } from 'react'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import { CheckboxField, EditDialog, ListStates, Notice } from '../../../kit/ui/index.ts'
import { loadSharing, saveSharing, withTurned } from './sharing.ts'

interface SharingDialogProps {
  contactId: number
  name: string
  onClose: () => void
}

const NONE = { turned: [] as number[] }

/** Who of the team can read a personal contact. */
export function SharingDialog({ contactId, name, onClose }: SharingDialogProps) {
  const sharing = useLoad(['contact sharing', contactId], (signal) =>
    loadSharing(contactId, signal),
  )
  const { candidates = [], current = [] } = sharing.data ?? {}
  const [warning, setWarning] = useState<string | null>(null)
  // What the user has turned, not the list: it also fits the list that somebody else has changed.
  const form = useForm(NONE, async ({ turned }) => {
    setWarning(null)
    const chosen = withTurned(current, turned)
    const missed = await saveSharing(contactId, chosen, current).catch(async (failure: unknown) => {
      await sharing.reload()
      throw failure
    })
    sharing.change((known) => ({ ...known, current: chosen.toSorted((a, b) => a - b) }))
    if (missed) setWarning(missed)
    else onClose()
  })
  const { turned } = form.values
  return (
    <EditDialog
      form={form}
      title="Share contact"
      save="Save sharing"
      canSave={sharing.data !== undefined}
      onClose={onClose}
    >
      <strong>{name}</strong>
      <p>
        Selected staff can read this Personal contact in chat and in Shared With Me. The share is
        view-only and can be revoked here at any time.
      </p>
      <ListStates
        load={sharing}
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
              field={`share.${display_name}`}
              label={display_name}
              help={[role, email].filter(Boolean).join(' · ')}
              value={current.includes(id) !== turned.includes(id)}
              onChange={() =>
                form.change({
                  turned: turned.includes(id)
                    ? turned.filter((other) => other !== id)
                    : [...turned, id],
                })
              }
            />
          ))}
        </div>
      </ListStates>
      {warning && <Notice tone="warning">{warning}</Notice>}
    </EditDialog>
  )
}
