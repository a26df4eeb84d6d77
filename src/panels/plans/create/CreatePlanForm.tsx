/*
 * Renders the fields for a new plan and leaves the draft, the checks and the request to
 * `useNewPlanForm`. Name, instructions and content are bound through `field`, while the property
 * fields and the writing helpers pass partial changes to `changePlanDraft`; both ways end in the
 * same draft. Failed checks appear at the name and content fields, and errors of the request in
 * the footer. While the request runs, the inputs are disabled.
 */
import {
  FieldGrid,
  FormFooter,
  HelpTrigger,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { PlanHelper } from '../helper/PlanHelper.tsx'
import { PLAN_TYPE_OPTIONS } from '../kinds.ts'
import type { PlanFolder } from '../plans.ts'
import { PlanPropertyFields } from '../detail/PlanPropertyFields.tsx'
import { useNewPlanForm, type NewPlan } from './useNewPlanForm.ts'

interface CreatePlanProps {
  folders: readonly PlanFolder[]
  onCancel: () => void
  /**
   * Called after the plan was created. `id` is null if the response doesn't contain the plan's id.
   */
  onCreated: (id: number | null) => void
}

/**
 * Form for a new plan. The input is stored as a draft until the plan is created, even if the user
 * leaves the form.
 */
export function CreatePlanForm({ folders, onCancel, onCreated }: CreatePlanProps) {
  // `errors` stays empty until a submit gets past the check for partly filled dates. From then on
  // it is derived from the draft on each render, so a message disappears once its field is filled
  // in, without another submit.
  const { plan, changePlanDraft, field, errors, action, handleSubmit } = useNewPlanForm(onCreated)
  // Rebuilt from the draft on each render, so that the helpers work with what the user has typed
  // so far. Both helpers get the same context, and `field` tells them which text to write. Blank
  // dates are passed as null, as in the request.
  const helperContext = {
    name: plan.name,
    plan_type: plan.plan_type,
    start_date: plan.start_date || null,
    end_date: plan.end_date || null,
    instructions: plan.instructions,
    content: plan.content,
  }
  // `noValidate` turns off the browser's own validation. Otherwise an empty required field would
  // keep `handleSubmit` from being called, and the messages in `errors` wouldn't appear.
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
 * Names for the inputs within `PlanPropertyFields`, by the property they edit. The other inputs of
 * the form get theirs directly as `assistantFieldName`.
 */
const ASSISTANT_FIELD_NAMES = {
  plan_type: 'createType',
  start_date: 'createStartDate',
  end_date: 'createEndDate',
  folder_id: 'createFolderId',
  tags: 'createTags',
}

/**
 * Sums up the section in its hint. A type labelled "Trip" with the tags "family" gives "Trip ·
 * family"; without tags, it's just "Trip", because empty parts are removed before joining.
 */
const formatTypeAndTags = ({ plan_type, tags }: NewPlan) =>
  [PLAN_TYPE_OPTIONS.find(({ value }) => value === plan_type)?.label, tags]
    .filter(Boolean)
    .join(' · ')
