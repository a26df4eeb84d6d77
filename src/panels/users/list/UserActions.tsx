import { useState } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { Button, InlineConfirmation, IconButton, Select } from '../../../kit/ui/index.ts'
import { approveUser, deleteUser, ROLES, saveUserRole, type AdminUser } from '../users.ts'

interface UserActionsProps {
  user: AdminUser
  /**
   * Runs the actions for a user. The list uses the same object to display errors below the user.
   */
  action: Action
  onEdit: () => void
  /** Called when the confirmation for deleting the user opens or closes. */
  onDeleteConfirmationChange: (isAsking: boolean) => void
  /** Shows the message and reloads the users. The action counts as running until then. */
  onDone: (message: string) => Promise<unknown>
}

/**
 * Buttons for approving, editing and deleting a user, and a field for their role. A selected role
 * only applies after a click on "Save".
 */
export function UserActions({
  user,
  action,
  onEdit,
  onDeleteConfirmationChange,
  onDone,
}: UserActionsProps) {
  const { id, name } = user
  const [role, setRole] = useState<string | null>(null)
  const saveRole = () =>
    void action.run(`role ${id}`, name, async () => {
      if (role === null) return
      await saveUserRole(id, role)
      await onDone('Role updated')
      setRole(null)
    })
  const approveAndReload = () =>
    void action.run(`approve ${id}`, name, async () => {
      await approveUser(id)
      await onDone('User approved')
    })
  const needsApproval = user.account_status === 'on_hold'
  return (
    <span className="qv-user-edit-actions" data-waiting={needsApproval || undefined}>
      {needsApproval && (
        <IconButton
          icon="check"
          label={`Approve ${name}`}
          title="Approve"
          busy={action.isBusy(`approve ${id}`)}
          onClick={approveAndReload}
        />
      )}
      <Select
        aria-label={`Role for ${name}`}
        assistantFieldName="currentRole"
        value={role ?? user.role}
        options={ROLES}
        disabled={action.isBusy(`role ${id}`)}
        onChange={setRole}
      />
      {role !== null && (
        <Button
          size="small"
          tone="primary"
          // Keeps the buttons of the row visible until the role is saved.
          data-qv-stays=""
          busy={action.isBusy(`role ${id}`)}
          onClick={saveRole}
        >
          Save
        </Button>
      )}
      <IconButton icon="edit" label={`Edit ${name}`} title="Edit" onClick={onEdit} />
      <InlineConfirmation
        question={`Delete ${name}?`}
        confirmLabel="Confirm"
        recordName={name}
        hidesRow
        onOpenChange={onDeleteConfirmationChange}
        onConfirm={async () => {
          await deleteUser(id)
          await onDone('User deleted')
        }}
        trigger={(button) => (
          <IconButton icon="delete" label={`Delete ${name}`} title="Delete" {...button} />
        )}
      />
    </span>
  )
}
