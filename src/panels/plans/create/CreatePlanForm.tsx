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
import {
  FieldGrid,
  FormFooter,
  HelpTrigger,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { id, optional, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { PlanHelper } from '../helper/PlanHelper.tsx'
import { PLAN_TYPE_OPTIONS } from '../kinds.ts'
import { plansRequest, type PlanFolder } from '../plans.ts'
import { PlanPropertyFields } from '../detail/PlanPropertyFields.tsx'

interface CreatePlanProps {
  folders: readonly PlanFolder[]
  onCancel: () => void
  /**
   * Called after the plan was created. `id` is null if the response doesn't contain the plan's id.
   */
  onCreated: (id: number | null) => void
}

const EMPTY = {
  name: '',
  plan_type: 'generic',
  start_date: '',
  end_date: '',
  folder_id: null as number | null,
  tags: '',
  instructions: '',
  content: '',
}
type NewPlan = typeof EMPTY

/**
 * Form for a new plan. The input is stored as a draft until the plan is created, even if the user
 * leaves the form.
 */
export function CreatePlanForm({ folders, onCancel, onCreated }: CreatePlanProps) {
  const { plan, changePlanDraft, field, errors, action, handleSubmit } = useNewPlanForm(onCreated)
  const helperContext = {
    name: plan.name,
    plan_type: plan.plan_type,
    start_date: plan.start_date || null,
    end_date: plan.end_date || null,
    instructions: plan.instructions,
    content: plan.content,
  }
  return (
    <form noValidate onSubmit={handleSubmit}>
      <TextField
        label="Plan Name"
        required
        autoFocus
        placeholder="e.g. Week of May 19 Meal Plan"
        disabled={action.busy}
        error={errors.name}
        {...field('name')}
        assistantFieldName="createName"
        beside={
          <HelpTrigger title="Creating a plan">
            Write your plan below or use “Help me write this” to draft it.
          </HelpTrigger>
        }
      />
      <Section title="Type, dates, folder & tags" hint={formatTypeAndTags(plan)}>
        <FieldGrid columns={2}>
          <PlanPropertyFields
            values={plan}
            onChange={changePlanDraft}
            folders={folders}
            types={PLAN_TYPE_OPTIONS}
            assistantFieldNames={ASSISTANT_FIELD_NAMES}
            disabled={action.busy}
          />
        </FieldGrid>
      </Section>
      <Section title="Custom instructions" hint="Optional">
        <TextAreaField
          className="qv-plan-text"
          label="Custom Instructions (optional)"
          placeholder="e.g. I'm gluten-free, no dairy"
          disabled={action.busy}
          {...field('instructions')}
          assistantFieldName="createInstructions"
        />
        <PlanHelper
          field="instructions"
          value={plan.instructions}
          context={helperContext}
          disabled={action.busy}
          onUse={(instructions) => changePlanDraft({ instructions })}
        />
      </Section>
      <TextAreaField
        className="qv-plan-text qv-plan-content"
        label="Content"
        required
        placeholder="Paste or type the full plan content here…"
        disabled={action.busy}
        error={errors.content}
        {...field('content')}
        assistantFieldName="createFullText"
      />
      <PlanHelper
        field="content"
        value={plan.content}
        context={helperContext}
        disabled={action.busy}
        onUse={(content) => changePlanDraft({ content })}
      />
      <FormFooter
        form={{ saving: action.busy, error: action.error, discard: action.clearError }}
        saveLabel={action.busy ? 'Saving…' : 'Create Plan'}
        onCancel={onCancel}
      />
    </form>
  )
}

/**
 * Holds the draft of a new plan, checks it when the user submits the form, and creates the plan. This
 * doesn't use `useForm`, which would ask about unsaved input when the user leaves.
 */
function useNewPlanForm(onCreated: CreatePlanProps['onCreated']) {
  const userId = useSession(({ user }) => user?.id ?? 0)
  const draft = useSessionDraft(`qv_new_plan_${userId}`, EMPTY, isValidPlanDraft)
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

const ASSISTANT_FIELD_NAMES = {
  plan_type: 'createType',
  start_date: 'createStartDate',
  end_date: 'createEndDate',
  folder_id: 'createFolderId',
  tags: 'createTags',
}

const formatTypeAndTags = ({ plan_type, tags }: NewPlan) =>
  [PLAN_TYPE_OPTIONS.find(({ value }) => value === plan_type)?.label, tags]
    .filter(Boolean)
    .join(' · ')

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
  Object.entries(EMPTY).every(
    ([name, value]) =>
      value === null || typeof (storedDraft as Record<string, unknown>)[name] === typeof value,
  )
