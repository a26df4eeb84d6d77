/*
 * Collects a title, URL and notes for one component in a dialog form and sends them to the plan as
 * a change to a saved entry. Picking a library component prefills these fields and also adds the
 * ids of its source to the request, so the copy can contain more than the form shows. On submit,
 * the trimmed input becomes one attachment object, which serves both as the data of the request
 * and as part of its retry key. A toast then reports the result, and the form closes the dialog
 * after a successful save.
 */
import { useForm, useLoad } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  ErrorNotices,
  HintText,
  RadioField,
  SelectField,
  TextAreaField,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { loadReusablePlanComponents, type ReusablePlanComponent } from '../cards/library.ts'
import { componentLabel } from '../componentLabels.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { usesLegacyRequests, getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'

interface ComponentAttachDialogProps {
  openedPlan: OpenedPlan
  item: PlanItem
  onClose: () => void
  toast: ShowToast
}

/**
 * Start values of the form, which also define the type of its input. The mode begins as "append",
 * so nothing is replaced unless the user switches it.
 */
const BLANK = {
  /** Key of the library component to copy. Empty for a new one. */
  attachPickValue: '',
  attachTitle: '',
  attachUrl: '',
  attachNotes: '',
  attachMode: 'append',
  attachReplaceId: '',
}

/**
 * Adds a recipe, booking or similar component to an entry: a new one, one from a URL, or a copy.
 */
export function ComponentAttachDialog(props: ComponentAttachDialogProps) {
  const { openedPlan, item, onClose, toast } = props
  const { plan, sendChange } = openedPlan
  const label = componentLabel(plan, item)
  const componentNoun = label.toLowerCase()
  const library = useLoad(['plan component library', plan.plan_type], (signal) =>
    loadReusablePlanComponents(plan.plan_type, signal),
  )
  // Empty until the data arrives, so the picker at first offers just the option for a new
  // component.
  const libraryComponents = library.data ?? []
  // The empty key of the "new" option finds nothing, because the key of a library component
  // contains at least a colon.
  const findLibraryComponent = (key: string) =>
    libraryComponents.find((component) => getLibraryComponentKey(component) === key)

  const attachComponent = async (input: typeof BLANK) => {
    const attachment = toComponentInput(input, findLibraryComponent(input.attachPickValue))
    const { title, copiedComponent, replaceId } = attachment
    // If this rejects, the rest of the function is skipped: no success message appears, and the
    // old component isn't removed.
    await sendChange({
      retryKey: ['attach component', item.id, attachment],
      isAddition: true,
      buildRequest: getEntryRequestBuilders(plan, item).attachComponent(item, attachment),
      ...(copiedComponent && { requestIdPrefix: `plans-copy-component-${plan.id}-${item.id}` }),
      errorMessage: 'Failed to attach',
    })
    // Has no period at the end, because the message either stops here or continues with the failed
    // removal.
    const successText = `Attached “${title}” to “${item.title}”`
    // In legacy plans, a copy can't replace a component directly, so remove the old one afterwards.
    const shouldRemoveOldComponent = copiedComponent && replaceId && usesLegacyRequests(plan, item)
    // The removal resolves to false on failure instead of rejecting. The new component is already
    // attached by then, so the form still counts as saved and closes, and the warning stays until
    // the user dismisses it.
    if (shouldRemoveOldComponent && !(await removeReplacedComponent(replaceId)))
      toast(
        `${successText}, but the old ${componentNoun} couldn’t be removed.`,
        'warning',
        'until-dismissed',
      )
    else toast(`${successText}.`)
  }
  /** Returns whether the component was removed. */
  const removeReplacedComponent = (id: string) =>
    sendChange({
      retryKey: ['remove replaced component', item.id, id],
      buildRequest: getEntryRequestBuilders(plan, item).removeComponent(item, id),
      errorMessage: 'Failed to attach',
    }).then(
      () => true,
      () => false,
    )

  const form = useForm(
    BLANK,
    async (input) => {
      // A rejection passes through to the form, so the blank values are returned only after the
      // component was attached.
      await attachComponent(input)
      return BLANK
    },
    {
      createsRecord: true,
      checks: {
        attachTitle: `${label} title is required`,
        // With "append", the first operand is false, so an empty id passes. With "replace_recipe"
        // and an empty id, the result is the message.
        attachReplaceId: (id, { attachMode }) =>
          attachMode === 'replace_recipe' && !id && `Pick which ${componentNoun} to replace`,
      },
      onSaved: onClose,
    },
  )
  const { values, change, saving } = form
  // Overwrites the title, URL and notes, including anything the user has typed. Going back to the
  // empty option finds no component and therefore clears all three.
  const selectLibraryComponent = (attachPickValue: string) => {
    const component = findLibraryComponent(attachPickValue)
    change({
      attachPickValue,
      attachTitle: component?.title ?? '',
      attachUrl: component?.url ?? '',
      attachNotes: component?.notes ?? '',
    })
  }
  // The mode choice is shown only for an entry that already has components, and the list of those
  // to replace only once replacement is selected. A title of just spaces counts as empty for the
  // button, in line with the trimming done for the request.
  return (
    <EditFormDialog
      form={form}
      title={`Attach ${label} to "${item.title}"`}
      saveLabel={saving ? (values.attachUrl ? 'Fetching…' : 'Saving…') : 'Attach'}
      canSave={values.attachTitle.trim() !== ''}
      noValidate
      onClose={onClose}
    >
      <HintText>
        Paste a URL and Quorvin will pull supplies into this {componentNoun} automatically.
      </HintText>
      <ErrorNotices loadState={library} />
      <SelectField
        label="Start from"
        assistantFieldName="attachPickValue"
        value={values.attachPickValue}
        onChange={selectLibraryComponent}
        options={[
          { value: '', label: `New ${componentNoun}` },
          ...libraryComponents.map((component) => ({
            value: getLibraryComponentKey(component),
            label: `${component.title} (${formatCountWithNoun(component.ingredient_count, 'ingredient')})`,
          })),
        ]}
        help={
          library.loading
            ? `Loading ${componentNoun}s…`
            : values.attachPickValue &&
              `Copies the full ${componentNoun} — ingredients and all — into this item. Tweak the fields below first if you like.`
        }
      />
      <TextField
        label="Title"
        required
        placeholder={`${label} title`}
        {...form.field('attachTitle')}
      />
      <TextField
        label="URL"
        type="url"
        placeholder="https://… (leave blank for a manual entry)"
        {...form.field('attachUrl')}
      />
      <TextAreaField label="Notes" placeholder="Optional" {...form.field('attachNotes')} />
      {item.components.length > 0 && (
        <RadioField
          label="Mode"
          options={[
            {
              value: 'append',
              label: `Add as another ${componentNoun}`,
              help: 'Keeps the existing ones.',
            },
            { value: 'replace_recipe', label: `Replace an existing ${componentNoun}` },
          ]}
          {...form.field('attachMode')}
        />
      )}
      {values.attachMode === 'replace_recipe' && (
        <SelectField
          label="Which one"
          options={[
            { value: '', label: 'Pick which to replace…' },
            ...item.components.map(({ id, title }) => ({
              value: id,
              label: title || 'Untitled entry',
            })),
          ]}
          {...form.field('attachReplaceId')}
        />
      )}
    </EditFormDialog>
  )
}

/** `libraryComponent` is the component that the user has chosen to copy. */
const toComponentInput = (
  input: typeof BLANK,
  libraryComponent: ReusablePlanComponent | undefined,
) => ({
  title: input.attachTitle.trim(),
  url: input.attachUrl.trim(),
  notes: input.attachNotes.trim(),
  replaceId: input.attachMode === 'replace_recipe' ? input.attachReplaceId : null,
  copiedComponent: libraryComponent
    ? {
        source_item_id: libraryComponent.source_item_id,
        recipe_id: libraryComponent.recipe_id,
      }
    : null,
})

/**
 * Joins both ids into one string that a select option can hold, such as "i7:r2" for item i7 and
 * recipe r2. The options and the lookup must both use this function, or a picked component isn't
 * found and the input is sent without the ids to copy.
 */
const getLibraryComponentKey = ({ source_item_id, recipe_id }: ReusablePlanComponent) =>
  `${source_item_id}:${recipe_id}`
