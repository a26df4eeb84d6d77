import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import type {
  Checklist,
  GettingStartedGroup,
  GettingStartedStatus,
} from './createChecklistStore.ts'

const request = createHttpClient({
  ...getDefaultErrorMessageOptions('That step could not be saved. Please try it again.'),
  errorMessageSources: [],
  isSuccess: (body) => body['success'] === true,
})

export async function completeChecklistStep(checklist: Checklist, stepId: string): Promise<void> {
  await request('/api/getting-started/complete', {
    method: 'POST',
    json: { step_id: stepId },
    timeoutMs: 20_000,
  })
  const { status } = checklist.getState()
  if (status) checklist.setStatus(markStepCompletedInStatus(status, stepId))
}

export async function dismissChecklist(checklist: Checklist): Promise<void> {
  await request('/api/getting-started/dismiss', {
    ...getDefaultErrorMessageOptions('The guide could not be hidden. Please try again.'),
    method: 'POST',
    timeoutMs: 20_000,
  })
  const { status } = checklist.getState()
  if (status) checklist.setStatus({ ...status, dismissed: true })
}

export function markStepCompletedInStatus(
  status: GettingStartedStatus,
  stepId: string,
): GettingStartedStatus {
  const groups = status.groups.map((group) => {
    const steps = group.steps.map((step) =>
      step.id === stepId ? { ...step, completed: true } : step,
    )
    return { ...group, steps, completed: steps.filter(({ completed }) => completed).length }
  })
  return { ...status, groups, completed: groups.reduce((sum, group) => sum + group.completed, 0) }
}

export const isChecklistGroupDone = ({ completed, total }: GettingStartedGroup) =>
  completed >= total

/**
 * Returns the ID of the checklist group to open after a step was completed, or null to stay in the
 * current one.
 */
export function findNextGroupIdIfCurrentDone(
  { groups }: GettingStartedStatus,
  stepId: string,
): string | null {
  const currentGroup = groups.find(({ steps }) => steps.some(({ id }) => id === stepId))
  if (!currentGroup || !isChecklistGroupDone(currentGroup)) return null
  return groups.find((group) => !isChecklistGroupDone(group))?.id ?? null
}
