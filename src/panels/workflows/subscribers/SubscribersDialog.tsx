import { patchLatest, useForm, useGrowingList, useLoad } from '../../../kit/data/index.ts'
import { CheckboxField, EditDialog, Hint, ListEnd, RecordStates } from '../../../kit/ui/index.ts'
import { formatSlug } from '../flow.ts'
import { loadSubscribers, ROLES, saveSubscribers, type WorkflowChoices } from '../workflows.ts'

interface SubscribersDialogProps {
  slug: string
  onClose: () => void
  onSaved: () => void
}

interface SelectedSubscribers {
  users: readonly number[]
  roles: readonly string[]
}

const toggleItem = <Item,>(items: readonly Item[], item: Item): Item[] =>
  items.includes(item) ? items.filter((other) => other !== item) : [...items, item]

const getSelectedSubscribers = ({
  subscribers,
}: Pick<WorkflowChoices, 'subscribers'>): SelectedSubscribers => ({
  users: subscribers.flatMap(({ user_id }) => user_id ?? []),
  roles: subscribers.flatMap(({ role }) => role || []),
})

/**
 * Applies the user's additions and removals to the latest list of subscribers, because others may
 * have changed it.
 */
const mergeChanges = <Item,>(
  latest: readonly Item[],
  before: readonly Item[],
  after: readonly Item[],
) => [
  ...latest.filter((item) => after.includes(item) || !before.includes(item)),
  ...after.filter((item) => !before.includes(item) && !latest.includes(item)),
]

/**
 * Lets the user select who receives the emails of a workflow. Selected users who are no longer
 * listed stay selected.
 */
export function SubscribersDialog({ slug, onClose, onSaved }: SubscribersDialogProps) {
  const load = useLoad(['workflow subscribers', slug], (signal) => loadSubscribers(slug, signal))
  const form = useForm<SelectedSubscribers>(
    getSelectedSubscribers(load.data ?? { subscribers: [] }),
    async (chosen, _changed, before) => {
      await patchLatest(
        async () => getSelectedSubscribers(await loadSubscribers(slug)),
        (now) => ({
          users: mergeChanges(now.users, before.users, chosen.users),
          roles: mergeChanges(now.roles, before.roles, chosen.roles),
        }),
        (all) => saveSubscribers(slug, { user_ids: [...all.users], roles: [...all.roles] }),
      )
      onSaved()
      return chosen
    },
    { onSaved: onClose },
  )
  const { users, roles } = form.values
  const growing = useGrowingList(load.data?.eligible_users ?? [], slug)
  const renderRole = ([name, label]: [string, string]) => (
    <CheckboxField
      key={name}
      label={label}
      help="(role-based)"
      field="checked"
      value={roles.includes(name)}
      onChange={() => form.change({ roles: toggleItem(roles, name) })}
    />
  )
  return (
    <EditDialog
      title={`Edit Subscribers: ${formatSlug(slug)}`}
      form={form}
      saveLabel="Save Subscribers"
      canSave={load.data !== undefined}
      onClose={onClose}
    >
      <Hint>Select who should receive this workflow. Only staff and admins are eligible.</Hint>
      <RecordStates load={load}>
        {({ eligible_users }) => (
          <>
            {Object.entries(ROLES).map(renderRole)}
            <Hint>
              Or select specific users. Their Profile automation preference must also be enabled:
            </Hint>
            <div className="qv-subscriber-list" role="group" aria-label="Users">
              {eligible_users.length === 0 && <p>No eligible users in this account.</p>}
              {growing.items.map(({ id, name, email, role: userRole }) => (
                <CheckboxField
                  key={id}
                  label={name}
                  help={`${email} (${userRole})`}
                  field="checked"
                  value={users.includes(id)}
                  onChange={() => form.change({ users: toggleItem(users, id) })}
                />
              ))}
              <ListEnd list={growing} />
            </div>
          </>
        )}
      </RecordStates>
    </EditDialog>
  )
}
