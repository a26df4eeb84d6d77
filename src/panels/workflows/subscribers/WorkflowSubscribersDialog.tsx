import {
  patchLatestRecord,
  useForm,
  useIncrementallyRenderedList,
  useLoad,
} from '../../../kit/data/index.ts'
import {
  CheckboxField,
  EditFormDialog,
  HintText,
  LoadMoreAtListEnd,
  RecordOrStatus,
} from '../../../kit/ui/index.ts'
import {
  loadWorkflowSubscribers,
  ROLES,
  saveWorkflowSubscribers,
  type SubscriberChoices,
} from '../workflows.ts'

interface SubscribersDialogProps {
  slug: string
  onClose: () => void
  onSubscribersChanged: () => void
}

interface SelectedSubscribers {
  users: readonly number[]
  roles: readonly string[]
}

const toggleItem = <Item,>(items: readonly Item[], item: Item): Item[] =>
  items.includes(item) ? items.filter((other) => other !== item) : [...items, item]

/** Each subscriber is either a user or all users with a role. */
const getSubscriberIdsAndRoles = ({
  subscribers,
}: Pick<SubscriberChoices, 'subscribers'>): SelectedSubscribers => ({
  users: subscribers.flatMap(({ user_id }) => user_id ?? []),
  roles: subscribers.flatMap(({ role }) => role || []),
})

/**
 * Saves the user's additions and removals, which are the differences between `before` and `selected`.
 * Applies them to the latest list of subscribers, because others may have changed it.
 */
const saveSubscriberChanges = (
  slug: string,
  before: SelectedSubscribers,
  selected: SelectedSubscribers,
) =>
  patchLatestRecord({
    loadLatest: async () => getSubscriberIdsAndRoles(await loadWorkflowSubscribers(slug)),
    changes: (latest) => ({
      users: mergeChanges(latest.users, before.users, selected.users),
      roles: mergeChanges(latest.roles, before.roles, selected.roles),
    }),
    save: (merged) =>
      saveWorkflowSubscribers(slug, { user_ids: [...merged.users], roles: [...merged.roles] }),
  })

/** Example: if the user has replaced A with B, and someone else has added C, returns C and B. */
const mergeChanges = <Item,>(
  latest: readonly Item[],
  before: readonly Item[],
  selected: readonly Item[],
) => [
  ...latest.filter((item) => selected.includes(item) || !before.includes(item)),
  ...selected.filter((item) => !before.includes(item) && !latest.includes(item)),
]

/**
 * Lets the user select who receives the emails of a workflow. Selected users who are no longer
 * listed stay selected.
 */
export function WorkflowSubscribersDialog({
  slug,
  onClose,
  onSubscribersChanged,
}: SubscribersDialogProps) {
  const load = useLoad(['workflow subscribers', slug], (signal) =>
    loadWorkflowSubscribers(slug, signal),
  )
  const form = useForm<SelectedSubscribers>(
    getSubscriberIdsAndRoles(load.data ?? { subscribers: [] }),
    async (selected, _changed, before) => {
      await saveSubscriberChanges(slug, before, selected)
      onSubscribersChanged()
      return selected
    },
    { onSaved: onClose },
  )
  const { users, roles } = form.values
  const renderedUsers = useIncrementallyRenderedList(load.data?.eligible_users ?? [], slug)
  const renderRoleCheckbox = ([name, label]: [string, string]) => (
    <CheckboxField
      key={name}
      label={label}
      help="(role-based)"
      assistantFieldName="checked"
      value={roles.includes(name)}
      onChange={() => form.change({ roles: toggleItem(roles, name) })}
    />
  )
  return (
    <EditFormDialog
      title={`Edit Subscribers: ${getNameFromSlug(slug)}`}
      form={form}
      saveLabel="Save Subscribers"
      canSave={load.data !== undefined}
      onClose={onClose}
    >
      <HintText>
        Select who should receive this workflow. Only staff and admins are eligible.
      </HintText>
      <RecordOrStatus loadState={load}>
        {({ eligible_users }) => (
          <>
            {Object.entries(ROLES).map(renderRoleCheckbox)}
            <HintText>
              Or select specific users. Their Profile automation preference must also be enabled:
            </HintText>
            <div className="qv-subscriber-list" role="group" aria-label="Users">
              {eligible_users.length === 0 && <p>No eligible users in this account.</p>}
              {renderedUsers.items.map(({ id, name, email, role: userRole }) => (
                <CheckboxField
                  key={id}
                  label={name}
                  help={`${email} (${userRole})`}
                  assistantFieldName="checked"
                  value={users.includes(id)}
                  onChange={() => form.change({ users: toggleItem(users, id) })}
                />
              ))}
              <LoadMoreAtListEnd list={renderedUsers} />
            </div>
          </>
        )}
      </RecordOrStatus>
    </EditFormDialog>
  )
}

/** Returns "Morning Briefing" for "morning-briefing". */
const getNameFromSlug = (slug: string): string =>
  slug.replaceAll('-', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase())
