import { use, useState } from 'react'
import { UnsavedInputContext } from '../../../kit/context/index.ts'
import { useForm, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import {
  Button,
  TextAreaWithDictation,
  ErrorNotices,
  FormFooter,
  Section,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { componentLabel } from '../kinds.ts'
import { findPlanNode } from '../nodes.ts'
import type { PlanItem } from '../records.ts'
import { findPlanEntryType, getPlanTree, type OpenPlan } from '../useOpenedPlan.ts'
import { AttachToPlanItemButton } from './AttachToPlanItemButton.tsx'
import { EntryComponentsSection } from './EntryComponentsSection.tsx'
import { DeleteEntryDialog } from './DeleteEntryDialog.tsx'
import {
  applyComponentEdits,
  createBlankPlanComponent,
  getEntryComponents,
  NO_EDITS,
} from './entryComponents.ts'
import { ENTRY_CHECKS, getEntryDraft, type EntryDraft, type OpenedEntry } from './entryDraft.ts'
import { EntryScheduleSection } from './EntryScheduleSection.tsx'
import { PlanEntrySettings } from './PlanEntrySettings.tsx'
import { LogEntryFields } from './LogEntryFields.tsx'
import { PlanEntrySupplies } from './PlanEntrySupplies.tsx'
import { useMoveEntryToWeekday } from './useMoveEntryToWeekday.ts'
import { useNewEntryDefaults } from './useNewEntryDefaults.ts'
import { useSavePlanEntry } from './useSavePlanEntry.ts'
import './editor.css'

export interface EntryEditorProps {
  openedPlan: OpenPlan
  entry: OpenedEntry
  toast: ShowToast
  /**
   * Called when the user changes the type of the entry, because the panel's title contains the
   * type.
   */
  onTypeChange: (type: string) => void
  /**
   * Called after a new entry was saved. From then on, saving updates it instead of adding another
   * one.
   */
  onAdded: (item: PlanItem) => void
  /** Closes the editor after a save. If something else is still unsaved, first asks the user. */
  onSaved: () => void
  onClose: () => void
}

/**
 * Editor of an entry. The text is saved with the form, while supplies and files are saved
 * immediately.
 */
export function PlanEntryEditor(props: EntryEditorProps) {
  const { openedPlan, entry, toast, onTypeChange, onAdded, onSaved, onClose } = props
  const { plan, capabilities, resources } = openedPlan
  const { item, node, storedComponents, attachments } = getLatestEntryData(openedPlan, entry)
  const newEntryDefaults = useNewEntryDefaults(entry, getPlanTree(openedPlan))
  const [initialComponentEdits] = useState(() => getInitialComponentEdits(entry))
  const [isDictating, setDictating] = useState(false)
  const unsavedDictation = useUnsavedWorkTracker(isDictating)
  const unsavedInput = use(UnsavedInputContext)
  const [isDeleting, setDeleting] = useState(false)

  const weekdayMove = useMoveEntryToWeekday(openedPlan)
  const saveEntry = useSavePlanEntry({
    openedPlan,
    item,
    storedComponents,
    now: newEntryDefaults.now,
    onAdded(addedItem) {
      // Only keep editing the added entry if the user hasn't opened another one in the meantime.
      if (unsavedDictation.isInView()) onAdded(addedItem)
    },
    toast,
  })
  const savedValues = item
    ? getEntryDraft(item, node, newEntryDefaults.now)
    : newEntryDefaults.draft
  const form = useForm<EntryDraft>(
    { ...savedValues, components: initialComponentEdits },
    async (values, changed) => {
      const weekday = await weekdayMove.waitForPendingMove()
      return saveEntry(weekday ? { ...values, weekday } : values, changed)
    },
    { checks: ENTRY_CHECKS, onSaved },
  )
  const { values, change, dirty, saving, error } = form

  // Keep the time of a new log entry up to date until the user changes the form. After a failed
  // save, keep the old time, because the entry may have been added with it. `updateTime` sets state
  // while rendering, so the form never displays the outdated time.
  if (!dirty && !saving && !error) newEntryDefaults.updateTime()

  // Decide which sections the editor has. Existing components and supplies are always displayed,
  // even if this type of entry usually has none.
  const entryType = findPlanEntryType(openedPlan, values.type)
  const components = applyComponentEdits(storedComponents, values.components)
  const hasComponents = entryType.components || components.length > 0
  const canHaveSupplies = entryType.shopping_fallback || (item !== null && item.supplies.length > 0)
  const canAttach = resources.data?.available === true

  const saveLabel = item ? 'Save Entry' : 'Add Entry'
  return (
    <>
      <form className="qv-plan-entry-editor" noValidate onSubmit={form.submit}>
        <ErrorNotices action={weekdayMove.action} />
        <TextField
          label="Title"
          required
          placeholder="e.g. Monday: Pulled Pork · or · Warm-up scales · or · Camping Gear"
          {...form.field('title')}
          field="itemForm.title"
          autoFocus={!item}
        />
        <TextAreaWithDictation
          label={NOTES_LABELS[values.type] ?? 'Notes'}
          className="qv-plan-notes"
          placeholder="Free-form notes for this item (optional)"
          {...form.field('notes')}
          field="itemForm.notes"
          dictation={{
            label: 'Dictate entry',
            onBusy: setDictating,
            fileName: 'plan-entry',
            messages: DICTATION_TEXTS,
          }}
        />
        {values.type === 'log_entry' && <LogEntryFields form={form} />}
        {capabilities.mode === 'canonical_v2' && (
          <PlanEntrySettings
            openedPlan={openedPlan}
            item={item}
            node={node}
            values={values}
            onChange={(part) => {
              change(part)
              if (part.type) onTypeChange(part.type)
            }}
          />
        )}
        <EntryScheduleSection form={form} item={item} weekdayMove={weekdayMove} toast={toast} />
        {hasComponents && (
          <EntryComponentsSection
            openedPlan={openedPlan}
            item={item}
            components={components}
            edits={values.components}
            onChange={(part) => change({ components: { ...values.components, ...part } })}
            canAttach={canAttach}
            links={attachments}
            toast={toast}
          />
        )}
        {!hasComponents && item && canAttach && (
          <Section title="Attachments" icon="link" count={attachments?.length}>
            <ResourceList resources={attachments} />
            <AttachToPlanItemButton item={item} />
          </Section>
        )}
        {item && canHaveSupplies && (
          <PlanEntrySupplies
            openedPlan={openedPlan}
            item={item}
            components={components}
            label={componentLabel(plan, item)}
          />
        )}
        <FormFooter
          form={form}
          saveLabel={saving ? 'Saving…' : saveLabel}
          canSave={!isDictating}
          onCancel={() => {
            // Also discard unsaved input in the form for adding a supply, which is separate from
            // this one.
            unsavedInput.discard()
            onClose()
          }}
        >
          {item && (
            <Button tone="quiet" disabled={saving} onClick={() => setDeleting(true)}>
              Delete entry
            </Button>
          )}
        </FormFooter>
      </form>
      {isDeleting && item && (
        <DeleteEntryDialog
          openedPlan={openedPlan}
          item={item}
          onClose={() => setDeleting(false)}
          onDeleted={() => {
            toast(`Deleted “${item.title}” from the plan.`)
            form.discard()
            onClose()
          }}
        />
      )}
    </>
  )
}

/**
 * Returns the latest data of the opened entry: its `item` in the plan's list of entries, and its
 * `node` in the plan's tree. A new entry has neither, and entries of older plans have no node.
 */
function getLatestEntryData(openedPlan: OpenPlan, entry: OpenedEntry) {
  const { entries, resources } = openedPlan
  // The opened item may be outdated, because supplies and files can be added while the editor is
  // open.
  const item = entries.data?.items.find(({ id }) => id === entry.item?.id) ?? entry.item
  if (!item) return { item: null, node: null, storedComponents: [], attachments: undefined }
  const node = item.node_uuid ? findPlanNode(getPlanTree(openedPlan), item.node_uuid) : null
  return {
    item,
    node,
    storedComponents: getEntryComponents(item, node),
    attachments: resources.data?.node_resources[item.node_uuid || `item:${item.id}`],
  }
}

const getInitialComponentEdits = ({ addsComponent }: OpenedEntry) =>
  addsComponent ? { ...NO_EDITS, added: [createBlankPlanComponent()] } : NO_EDITS

/** Labels of the notes field, for types of entries that don't call it "Notes." */
const NOTES_LABELS: Partial<Record<string, string>> = { note: 'Note', log_entry: 'Entry' }

const DICTATION_TEXTS = {
  unavailable:
    'Microphone input is unavailable here. Use your keyboard’s microphone or type the entry.',
  refused:
    'Microphone access is unavailable. Enable it for Quorvin, use keyboard dictation, or type the entry.',
  unusable: 'Recording is empty or too large. Try a shorter recording.',
  failed: 'Could not transcribe that recording. Your existing text is unchanged.',
  late: 'Transcription took too long. Try again or type the entry.',
  interrupted: 'Recording stopped unexpectedly. Try again or type the entry.',
}
