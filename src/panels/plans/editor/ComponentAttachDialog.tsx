import { useForm, useLoad } from '../../../kit/data/index.ts'
import {
  EditDialog,
  Failures,
  Hint,
  RadioField,
  SelectField,
  TextAreaField,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { loadComponentLibrary, type LibraryComponent } from '../cards/library.ts'
import { componentLabel } from '../kinds.ts'
import type { PlanItem } from '../records.ts'
import type { OpenPlan } from '../usePlan.ts'
import { isSentWhole, writerFor } from '../writes/writerFor.ts'

interface ComponentAttachDialogProps {
  open: OpenPlan
  item: PlanItem
  onClose: () => void
  toast: ShowToast
}

const BLANK = {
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
  const { open, item, onClose, toast } = props
  const { plan, send } = open
  const label = componentLabel(plan, item)
  const name = label.toLowerCase()
  const library = useLoad(['plan component library', plan.plan_type], (signal) =>
    loadComponentLibrary(plan.plan_type, signal),
  )
  const known = library.data ?? []
  const attach = async (typed: typeof BLANK) => {
    const title = typed.attachTitle.trim()
    const isReplacing = typed.attachMode === 'replace_recipe'
    const source = known.find((component) => keyOf(component) === typed.attachPickValue)
    const attachment = {
      title,
      url: typed.attachUrl.trim(),
      notes: typed.attachNotes.trim(),
      replaceId: isReplacing ? typed.attachReplaceId : null,
      source: source
        ? { source_item_id: source.source_item_id, recipe_id: source.recipe_id }
        : null,
    }
    await send({
      adds: ['attach', item.id, attachment],
      write: writerFor(plan, item).attachComponent(item, attachment),
      ...(source && { prefix: `plans-copy-component-${plan.id}-${item.id}` }),
      failed: 'Failed to attach',
    })
    const isBeside = source && attachment.replaceId && isSentWhole(plan, item)
    const isReplaced = !isBeside || (await removeReplaced(typed.attachReplaceId))
    const done = `“${title}” is attached to “${item.title}”`
    if (isReplaced) toast(`${done}.`)
    else
      toast(
        `${done}, but the ${name} it should have replaced is still there.`,
        'warning',
        'until-dismissed',
      )
    return BLANK
  }
  /** In flat lists, a copy can't replace a component, so the old one is removed afterwards. */
  const removeReplaced = (id: string) =>
    send({
      sets: ['replaced component', item.id, id],
      write: writerFor(plan, item).removeComponent(item, id),
      failed: 'Failed to attach',
    }).then(
      () => true,
      () => false,
    )
  const form = useForm(BLANK, attach, {
    adds: true,
    checks: {
      attachTitle: `${label} title is required`,
      attachReplaceId: (id, { attachMode }) =>
        attachMode === 'replace_recipe' && !id && `Pick which ${name} to replace`,
    },
    onSaved: onClose,
  })
  const { values, change, saving } = form
  const pick = (attachPickValue: string) => {
    const component = known.find((other) => keyOf(other) === attachPickValue)
    change({
      attachPickValue,
      attachTitle: component?.title ?? '',
      attachUrl: component?.url ?? '',
      attachNotes: component?.notes ?? '',
    })
  }
  return (
    <EditDialog
      form={form}
      title={`Attach ${label} to "${item.title}"`}
      save={saving ? (values.attachUrl ? 'Fetching…' : 'Saving…') : 'Attach'}
      canSave={values.attachTitle.trim() !== ''}
      noValidate
      onClose={onClose}
    >
      <Hint>Paste a URL and Quorvin will pull supplies into this {name} automatically.</Hint>
      <Failures load={library} />
      <SelectField
        label="Start from"
        field="attachPickValue"
        value={values.attachPickValue}
        onChange={pick}
        options={[
          { value: '', label: `New ${name}` },
          ...known.map((component) => ({
            value: keyOf(component),
            label: `${component.title} (${plural(component.ingredient_count, 'ingredient')})`,
          })),
        ]}
        help={
          library.loading
            ? `Loading ${name}s…`
            : values.attachPickValue &&
              `Copies the full ${name} — ingredients and all — into this item. Tweak the fields below first if you like.`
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
            { value: 'append', label: `Add as another ${name}`, help: 'Keeps the existing ones.' },
            { value: 'replace_recipe', label: `Replace an existing ${name}` },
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
    </EditDialog>
  )
}

const keyOf = ({ source_item_id, recipe_id }: LibraryComponent) => `${source_item_id}:${recipe_id}`
