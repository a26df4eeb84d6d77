/*
 * Renders the form for a new plan and posts it to `/api/plans`. Edits go through `change`, which
 * merges them into a draft kept per user, and the inputs, the writing helpers and the request read
 * that same draft. On submit, name and content are checked, then `fieldsOf` builds the request
 * body. The draft is cleared and the parent told the id only after the request has succeeded.
 */
import { type FormEvent } from 'react'
import { useAction, useDraft, useSession } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  FormFooter,
  HelpTrigger,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { PlanHelper } from '../helper/PlanHelper.tsx'
import { PLAN_TYPE_OPTIONS } from '../kinds.ts'
import { plansRequest, type PlanFolder } from '../plans.ts'
import { PlanFacts } from '../detail/PlanFacts.tsx'

/**
 * Created when the module loads instead of in the component, so that whatever it keeps between
 * calls outlives re-renders and the closing of the form.
 */
const once = createOnce(plansRequest, 'client_request_id')

interface CreatePlanProps {
  folders: readonly PlanFolder[]
  onCancel: () => void
  /** Null when the service doesn't say which plan it is. */
  onCreated: (id: number | null) => void
}

/**
 * Serves as the initial draft, as the source of the `NewPlan` type and as the list of fields that
 * `isNewPlan` checks. A field added here is therefore also expected in drafts that were stored
 * earlier, unless its default is null.
 */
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

/** A new plan from a name and a text. What is typed stays until it is created, on every way out. */
export function CreatePlan({ folders, onCancel, onCreated }: CreatePlanProps) {
  // The user's id is part of the draft's key, so that two accounts don't share a draft. Without a
  // user, the key is `qv_new_plan_0`.
  const userId = useSession(({ user }) => user?.id ?? 0)
  const draft = useDraft(`qv_new_plan_${userId}`, EMPTY, isNewPlan)
  const action = useAction()
  const plan = draft.value
  // Builds on the `plan` of the current render. Fields that change together must be passed in one
  // call, since a second call from the same render would start from the same old values.
  const change = (part: Partial<NewPlan>) => draft.change({ ...plan, ...part })
  const create = async (event: FormEvent) => {
    // Without this, the browser would submit the form itself and load a new page.
    event.preventDefault()
    await action.run('create', async () => {
      // The form is `noValidate`, so `required` doesn't make the browser stop an empty submit, and
      // these checks have to. A name of only spaces counts as missing. Throwing ends the callback
      // before the request, and the draft stays as it is.
      if (!plan.name.trim()) throw new Error('Plan name is required')
      if (!plan.content.trim()) throw new Error('Plan content is required')
      const { plan_id: id } = await once<{ plan_id?: number }>('/api/plans', {
        json: fieldsOf(plan),
        idAs: (uuid) => `plan-create-${uuid}`,
        unreachable: 'Failed to create plan',
      })
      // Must stay behind the awaited request: if that throws, this line isn't reached and the
      // user's text is kept for another attempt.
      draft.clear()
      onCreated(id ?? null)
    })
  }

  // What the helpers get to know about the plan. It comes from the draft, so it includes input
  // that hasn't been sent yet. Dates left blank are passed as null.
  const context = {
    name: plan.name,
    plan_type: plan.plan_type,
    start_date: plan.start_date || null,
    end_date: plan.end_date || null,
    instructions: plan.instructions,
    content: plan.content,
  }
  return (
    <form noValidate onSubmit={(event) => void create(event)}>
      <TextField
        label="Plan Name"
        required
        placeholder="e.g. Week of May 19 Meal Plan"
        field="createName"
        disabled={action.busy}
        value={plan.name}
        onChange={(name) => change({ name })}
        beside={
          <HelpTrigger title="Creating a plan">
            Write your plan below or use “Help me write this” to draft it.
          </HelpTrigger>
        }
      />
      <Section title="Type, dates, folder & tags" hint={hintOf(plan)}>
        <FieldGrid columns={2}>
          <PlanFacts
            values={plan}
            onChange={change}
            folders={folders}
            types={PLAN_TYPE_OPTIONS}
            names={FIELD_NAMES}
            disabled={action.busy}
          />
        </FieldGrid>
      </Section>
      <Section title="Custom instructions" hint="Optional">
        <TextAreaField
          className="qv-plan-text"
          label="Custom Instructions (optional)"
          placeholder="e.g. I'm gluten-free, no dairy"
          field="createInstructions"
          disabled={action.busy}
          value={plan.instructions}
          onChange={(instructions) => change({ instructions })}
        />
        <PlanHelper
          field="instructions"
          value={plan.instructions}
          context={context}
          disabled={action.busy}
          onUse={(instructions) => change({ instructions })}
        />
      </Section>
      <TextAreaField
        className="qv-plan-text qv-plan-content"
        label="Content"
        required
        placeholder="Paste or type the full plan content here…"
        field="createFullText"
        disabled={action.busy}
        value={plan.content}
        onChange={(content) => change({ content })}
      />
      <PlanHelper
        field="content"
        value={plan.content}
        context={context}
        disabled={action.busy}
        onUse={(content) => change({ content })}
      />
      <FormFooter
        form={{ saving: action.busy, error: action.error, discard: action.clearError }}
        save={action.busy ? 'Saving…' : 'Create Plan'}
        onCancel={onCancel}
      />
    </form>
  )
}

const FIELD_NAMES = {
  plan_type: 'createType',
  start_date: 'createStartDate',
  end_date: 'createEndDate',
  folder_id: 'createFolderId',
  tags: 'createTags',
}

/**
 * With a type labelled "Trip" and the tags "family", this gives "Trip · family". A type without an
 * option and empty tags are both dropped, which can leave an empty string.
 */
const hintOf = ({ plan_type, tags }: NewPlan) =>
  [PLAN_TYPE_OPTIONS.find(({ value }) => value === plan_type)?.label, tags]
    .filter(Boolean)
    .join(' · ')

/**
 * Turns the draft into the request body. Blank optional texts and dates become null, and a blank
 * type becomes "generic". The name " Trip " is sent as "Trip", but the content keeps its outer
 * whitespace.
 */
const fieldsOf = ({ content, name, ...plan }: NewPlan) => ({
  name: name.trim(),
  plan_type: plan.plan_type.trim() || 'generic',
  status: 'active',
  full_text: content,
  instructions: plan.instructions || null,
  start_date: plan.start_date || null,
  end_date: plan.end_date || null,
  tags: plan.tags || null,
  folder_id: plan.folder_id,
})

/**
 * Accepts a found value only if its fields have the same types as in `EMPTY`. For example, a draft
 * without `tags` or with a number as `name` is rejected. `folder_id` isn't compared, because its
 * default of null says nothing about the type of a chosen folder.
 */
const isNewPlan = (found: unknown): found is NewPlan =>
  typeof found === 'object' &&
  found !== null &&
  Object.entries(EMPTY).every(
    ([name, value]) =>
      value === null || typeof (found as Record<string, unknown>)[name] === typeof value,
  )
