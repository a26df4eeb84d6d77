/*
 * Shows the settings of an opened plan in a form and saves them with one PATCH request.
 * `getPlanSettings` picks the form's values from the plan, `useForm` tracks the edits, and
 * `getPlanSettingsRequestBody` turns the values into what the service receives. After a successful
 * save, the writing helper is cleared and the parent is told through `onSaved`. The dirty state of
 * the form goes to the parent separately, through `onDirtyChange`.
 */
import { useEffect, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  runAfterTyping,
  confirmAction,
  FieldGrid,
  HelpTrigger,
  FormSaveBar,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { PlanHelper } from '../helper/PlanHelper.tsx'
import { PLAN_TYPE_OPTIONS, planTypeLabel } from '../kinds.ts'
import { hasEditableTree, loadPlan, type PlanFolder } from '../plans.ts'
import type { Plan } from '../records.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { PlanPropertyFields } from './PlanPropertyFields.tsx'

interface PlanSettingsProps {
  openedPlan: OpenedPlan
  folders: readonly PlanFolder[]
  onSaved: () => void
  /**
   * Called with `true` when there are unsaved changes, and with `false` when they are saved or
   * discarded.
   */
  onDirtyChange: (isDirty: boolean) => void
}

/** Form for the name of a plan and its other settings. */
export function PlanSettings({ openedPlan, folders, onSaved, onDirtyChange }: PlanSettingsProps) {
  const { plan, capabilities, sendChange } = openedPlan
  // Disables the whole fieldset and hides the writing helper if false. The save bar is outside the
  // fieldset, so this flag doesn't reach it.
  const { isEditable } = capabilities
  // Number of saves. Each save changes the key of the writing helper, which remounts and clears it.
  const [saveCount, setSaveCount] = useState(0)
  const form = useForm(
    getPlanSettings(plan),
    async (input, changed) => {
      // Legacy plans have no version number that would reveal changes by others, so merge the changed
      // fields into the latest settings.
      const isLegacyPlan = !hasEditableTree(plan)
      // For a legacy plan, the order of the spread decides who wins. If someone else has renamed
      // the plan while this user edited only the tags, the request carries the new name from the
      // service and the tags from this form. Other plans send the complete input as it is, and a
      // conflict is reported with `CONFLICT_MESSAGE`.
      const settings = isLegacyPlan
        ? { ...getPlanSettings(await loadPlan(plan.id)), ...changed }
        : input
      // The retry key contains the form's input, not the merged settings, so repeating the same
      // save of a legacy plan gives an equal key even if the reloaded settings differ. The steps
      // after this call run only if it succeeds, because a rejection leaves the function here.
      const response = await sendChange({
        retryKey: ['save settings', input],
        buildRequest: () => ({
          method: 'PATCH',
          path: '',
          json: getPlanSettingsRequestBody(settings),
        }),
        requestIdPrefix: `plan-metadata-${plan.id}`,
        errorMessage: 'Failed to save plan',
        conflictMessage: CONFLICT_MESSAGE,
      })
      setSaveCount((count) => count + 1)
      onSaved()
      // Shown only if the service offers to shift linked items and at least one is upcoming. The
      // message isn't awaited, so the save finishes without waiting for the user to acknowledge
      // it.
      if (response.propagation_offer && response.upcoming_linked_count > 0)
        showLinkedItemsMessage(response.upcoming_linked_count)
      // Gives the form the settings that were saved rather than its own input. For a legacy plan
      // these can include fields that others have changed in the meantime.
      return settings
    },
    { checks: { name: 'Plan name is required' } },
  )
  const { values, change, dirty } = form
  // Reports the initial state too, since the effect also runs after the first render. A parent
  // that passes a new `onDirtyChange` function on each render would be called after each render.
  useEffect(() => onDirtyChange(dirty), [dirty, onDirtyChange])
  // Publishes the unsaved name and instructions, not the saved ones from `plan`.
  usePanelAdapter({ draft: { name: values.name, instructions: values.instructions } })
  return (
    <Section title="Plan details & instructions" icon="settings">
      <form noValidate onSubmit={form.submit}>
        <fieldset className="qv-plan-settings" disabled={!isEditable}>
          <FieldGrid columns={2}>
            <TextField label="Plan Name" {...form.field('name')} assistantFieldName="editName" />
            <SelectField
              label="Status"
              options={STATUSES}
              {...form.field('status')}
              assistantFieldName="editStatus"
            />
            <PlanPropertyFields
              values={values}
              onChange={change}
              folders={getFolderOptions(folders, plan.folder_id)}
              types={getPlanTypeOptions(values.plan_type)}
              assistantFieldNames={ASSISTANT_FIELD_NAMES}
            />
            <TextAreaField
              className="qv-plan-text qv-field-wide"
              label="Custom Instructions"
              placeholder="e.g. I'm gluten-free, no dairy · or · Audience is 8th grade orchestra"
              beside={
                <HelpTrigger title="About instructions">
                  Optional rules or context to follow when working on this plan.
                </HelpTrigger>
              }
              {...form.field('instructions')}
              assistantFieldName="editInstructions"
            />
          </FieldGrid>
          {isEditable && (
            <PlanHelper
              key={saveCount}
              field="instructions"
              value={values.instructions}
              context={{
                name: values.name,
                plan_type: values.plan_type,
                start_date: values.start_date || null,
                end_date: values.end_date || null,
                instructions: values.instructions,
                content: plan.text,
              }}
              planId={plan.id}
              rowVersion={plan.row_version}
              disabled={form.saving}
              onUse={(instructions) => change({ instructions })}
            />
          )}
        </fieldset>
        <FormSaveBar form={form} saveLabel="Save plan settings" />
      </form>
    </Section>
  )
}

/** The user only acknowledges this message, so the answer doesn't matter. */
const showLinkedItemsMessage = (upcomingCount: number) =>
  runAfterTyping(() =>
    confirmAction(
      `Plan dates changed. You have ${upcomingCount} upcoming linked item(s) (calendar / reminders). Want to ask Quorvin in chat to shift those too? (Click OK to acknowledge — you'll need to ask in chat to actually propagate.)`,
    ),
  )

/**
 * The constants from here on are defined below the component that uses them. This works because
 * they are read when the component renders or saves, after the module has been evaluated.
 */
const CONFLICT_MESSAGE =
  'This plan changed while it was open, so I refreshed the current saved version. Review it before reapplying any edits.'

const STATUSES = ['active', 'paused', 'completed', 'archived', 'draft'].map((value) => ({
  value,
  label: titleCaseKey(value),
}))

/**
 * Has one name for each field of `PlanPropertyFields`. The name, status and instructions get
 * theirs directly where they are rendered.
 */
const ASSISTANT_FIELD_NAMES = {
  plan_type: 'editType',
  start_date: 'editStartDate',
  end_date: 'editEndDate',
  folder_id: 'editFolderId',
  tags: 'editTags',
}

/**
 * Provides both the initial values of the form and the base for merging a legacy plan, so the two
 * have the same keys. A new setting must be added here and in `getPlanSettingsRequestBody`, or it
 * won't be sent.
 */
const getPlanSettings = (plan: Plan) => ({
  name: plan.name,
  status: plan.status,
  instructions: plan.instructions,
  plan_type: plan.plan_type,
  start_date: plan.start_date,
  end_date: plan.end_date,
  folder_id: plan.folder_id,
  tags: plan.tags,
})

/**
 * Converts empty inputs to what the request uses for missing values: a blank type becomes
 * 'generic', and empty instructions, dates and tags become null. For example, the name ' Trip '
 * with an empty start date is sent as 'Trip' and null. `folder_id` needs no conversion, because
 * the form already uses null for no folder.
 */
const getPlanSettingsRequestBody = (settings: ReturnType<typeof getPlanSettings>) => ({
  name: settings.name.trim(),
  plan_type: settings.plan_type.trim() || 'generic',
  status: settings.status,
  instructions: settings.instructions || null,
  start_date: settings.start_date || null,
  end_date: settings.end_date || null,
  tags: settings.tags || null,
  folder_id: settings.folder_id,
})

/**
 * Returns the plan types among which the user can choose. If the plan has a custom type, this is
 * added to the list.
 */
const getPlanTypeOptions = (currentType: string) =>
  PLAN_TYPE_OPTIONS.some(({ value }) => value === currentType)
    ? PLAN_TYPE_OPTIONS
    : [
        { value: currentType, label: `${planTypeLabel(currentType)} (custom)` },
        ...PLAN_TYPE_OPTIONS,
      ]

/**
 * Returns the folders to which the user can move the plan. The plan's current folder is always
 * included, even if the folders couldn't be loaded.
 */
const getFolderOptions = (folders: readonly PlanFolder[], currentFolderId: number | null) =>
  currentFolderId === null || folders.some((folder) => folder.id === currentFolderId)
    ? folders
    : [{ id: currentFolderId, folder_name: 'Current folder' }, ...folders]
