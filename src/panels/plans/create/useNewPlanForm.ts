import { useState, type FormEvent } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import {
  checkFields,
  bindFields,
  useActionRunner,
  useSessionDraft,
  useFocusFirstError,
  useSession,
  useUnsavedWorkTracker,
} from '../../../kit/data/index.ts'
import { id, optional, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { plansRequest } from '../plans.ts'

const EMPTY_PLAN = {
  name: '',
  plan_type: 'generic',
  start_date: '',
  end_date: '',
  folder_id: null as number | null,
  tags: '',
  instructions: '',
  content: '',
}
export type NewPlan = typeof EMPTY_PLAN

/**
 * Holds the draft of a new plan, checks it when the user submits the form, and creates the plan. This
 * doesn't use `useForm`, which would ask about unsaved input when the user leaves.
 */
export function useNewPlanForm(onCreated: (id: number | null) => void) {
  const userId = useSession(({ user }) => user?.id ?? 0)
  const draft = useSessionDraft(`qv_new_plan_${userId}`, EMPTY_PLAN, isValidPlanDraft)
  const action = useActionRunner()
  // The input is stored as a draft, so it never counts as unsaved. This only tracks the request, so
  // that users who leave the form still find out if it fails.
  const unsaved = useUnsavedWorkTracker(null, { delaysRefresh: () => action.busy })
  const firstError = useFocusFirstError()
  const [shouldShowErrors, setShouldShowErrors] = useState(false)
  const plan = draft.value
  const failedChecks = checkFields(CHECKS, plan)
  const errors = shouldShowErrors ? failedChecks : {}
  const changePlanDraft = (changes: Partial<NewPlan>) => draft.change({ ...plan, ...changes })
  const field = bindFields(plan, changePlanDraft)

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault()
    firstError.rememberSubmittedForm(event)
    if (validateAndFocusError()) void savePlan()
  }
  const validateAndFocusError = (): boolean => {
    // This checks for dates that are only partly filled in.
    if (firstError.reportIncompleteField()) return false
    setShouldShowErrors(true)
    if (Object.keys(failedChecks).length === 0) return true
    firstError.focusAfterRender()
    return false
  }
  const savePlan = () =>
    action.run('create', async () => {
      const { plan_id } = await unsaved.trackSave(() => createPlan(plan))
      draft.clear()
      // If the user has left the form in the meantime, don't open the plan.
      if (unsaved.isFormOpen()) onCreated(plan_id)
      else emitResourceChanged(['plans'])
    })

  return { plan, changePlanDraft, field, errors, action, handleSubmit }
}

const CHECKS = { name: 'Plan name is required', content: 'Plan content is required' }

const idempotentRequest = createIdempotentClient(plansRequest, 'client_request_id')

const createPlan = ({ content, name, ...plan }: NewPlan) =>
  idempotentRequest.create('/api/plans', {
    json: {
      name: name.trim(),
      plan_type: plan.plan_type.trim() || 'generic',
      status: 'active',
      full_text: content,
      instructions: plan.instructions || null,
      start_date: plan.start_date || null,
      end_date: plan.end_date || null,
      tags: plan.tags || null,
      folder_id: plan.folder_id,
    },
    read: object({ plan_id: optional(id) }),
    formatId: (uuid) => `plan-create-${uuid}`,
    unreachable: 'Failed to create plan',
  })

const isValidPlanDraft = (storedDraft: unknown): storedDraft is NewPlan =>
  typeof storedDraft === 'object' &&
  storedDraft !== null &&
  Object.entries(EMPTY_PLAN).every(
    ([name, value]) =>
      value === null || typeof (storedDraft as Record<string, unknown>)[name] === typeof value,
  )
