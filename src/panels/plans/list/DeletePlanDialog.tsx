import { useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { HintText, RadioField } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { DeleteConfirmationDialog } from '../cards/DeleteConfirmationDialog.tsx'
import { loadItemsLinkedToPlan, plansRequest } from '../plans.ts'
import { LINKED_GROUPS, type LinkedGroup, type PlanLinkedAction } from '../linkedRecords.ts'

interface DeletePlanDialogProps {
  plan: { id: number; name: string }
  onClose: () => void
  onDeleted: () => void
}

/** Deletes a plan. The user chooses what happens to linked items, such as reminders. */
export function DeletePlanDialog({ plan, onClose, onDeleted }: DeletePlanDialogProps) {
  const [cleanup, setCleanup] = useState('none')
  const action = useActionRunner()
  // Loads the linked items. If this fails, don't show an error, because the plan can still be
  // deleted.
  const linked = useLoad(['linked to deleted plan', plan.id], (signal) =>
    loadItemsLinkedToPlan(plan.id, signal),
  )
  const groups = LINKED_GROUPS.filter((group) => linked.data?.[group].length)
  const deletePlan = async () => {
    const hasWorked = await action.run('delete', plan.name, () =>
      plansRequest(path`/api/plans/${plan.id}`, {
        method: 'DELETE',
        query: { cleanup_mode: cleanup },
        unreachable: 'Failed to delete plan',
      }),
    )
    if (hasWorked) onDeleted()
  }
  return (
    <DeleteConfirmationDialog
      title={`Delete "${plan.name}"?`}
      confirmLabel="Delete Plan"
      action={action}
      onConfirm={() => void deletePlan()}
      onClose={onClose}
    >
      <div className="qv-plan-outlive">
        {linked.data && groups.length > 0 && (
          <div>
            <p>This plan has linked items:</p>
            <ul className="qv-plan-linked-counts">
              {groups.map((group) => (
                <li key={group}>{formatLinkedItemCount(group, linked.data?.[group] ?? [])}</li>
              ))}
            </ul>
          </div>
        )}
        <RadioField
          label="What should happen to the linked items?"
          value={cleanup}
          onChange={setCleanup}
          disabled={action.busy}
          options={CLEANUP_MODES}
        />
        <HintText>
          Documents stay in your File Manager regardless. Already-purchased supplies stay on your
          list. Past calendar events and fired reminders stay as history.
        </HintText>
      </div>
    </DeleteConfirmationDialog>
  )
}

const CLEANUP_MODES = [
  { value: 'none', label: 'Leave them alone', help: 'Linked items keep firing normally.' },
  {
    value: 'cancel_upcoming',
    label: 'Cancel upcoming items',
    help: 'Cancel future calendar events and reminders.',
  },
  {
    value: 'cancel_upcoming_and_unbought',
    label: 'Cancel upcoming items AND remove unbought supplies',
    help: 'Also remove unpurchased shopping list items.',
  },
].map((mode) => ({ ...mode, assistantFieldName: mode.value }))

const NOUNS: Record<LinkedGroup, string> = {
  calendar: 'calendar event',
  reminders: 'reminder',
  supplies: 'supply item',
  documents: 'document',
}

/**
 * Describes how many items of one type are linked to a plan, for example "3 reminders (2 upcoming,
 * 1 past)".
 */
export function formatLinkedItemCount(
  group: LinkedGroup,
  items: readonly PlanLinkedAction[],
  now = new Date(),
): string {
  const all = formatCountWithNoun(items.length, NOUNS[group])
  if (group !== 'calendar' && group !== 'reminders') return all
  const isLinkedActionUpcoming = ({ status, fire_at }: PlanLinkedAction) =>
    status === 'active' && (parseTimeFromService(fire_at)?.getTime() ?? 0) > now.getTime()
  const upcoming = items.filter(isLinkedActionUpcoming).length
  const past = items.length - upcoming
  return `${all} (${upcoming} upcoming${past > 0 ? `, ${past} past` : ''})`
}
