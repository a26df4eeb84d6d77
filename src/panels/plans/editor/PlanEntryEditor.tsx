import { use, useState } from 'react'
import { UnsavedInputContext } from '../../../kit/context/index.ts'
import {
  Button,
  TextAreaWithDictation,
  ErrorNotices,
  FormFooter,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { DeleteEntryDialog } from './DeleteEntryDialog.tsx'
import { DICTATION_TEXTS } from './dictationTexts.ts'
import type { EntryDraft, OpenedEntry } from './entryDraft.ts'
import { EntryContentSections } from './EntryContentSections.tsx'
import { EntryScheduleSection } from './EntryScheduleSection.tsx'
import { getLatestEntryData } from './getLatestEntryData.ts'
import { PlanEntrySettings } from './PlanEntrySettings.tsx'
import { LogEntryFields } from './LogEntryFields.tsx'
import { usePlanEntryForm } from './usePlanEntryForm.ts'
import './editor.css'

export interface EntryEditorProps {
  openedPlan: OpenedPlan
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
  const latestData = getLatestEntryData(openedPlan, entry)
  /** The saved entry, or null for a new one. */
  const { item } = latestData
  const [isDeleting, setDeleting] = useState(false)
  const [isDictating, setDictating] = useState(false)
  // `weekdayMove` is for the "Move to weekday" menu, which doesn't wait until the form is saved.
  const { form, weekdayMove } = usePlanEntryForm({
    openedPlan,
    entry,
    latestData,
    isDictating,
    onAdded,
    onSaved,
    toast,
  })
  const { values, change, saving } = form

  const changeSettings = (part: Partial<EntryDraft>) => {
    change(part)
    if (part.type) onTypeChange(part.type)
  }
  // This includes the fields for adding a supply, which have a form of their own.
  const allUnsavedInput = use(UnsavedInputContext)
  const discardInputAndClose = () => {
    allUnsavedInput.discardUnsaved()
    onClose()
  }
  const handleDeleted = (deletedItem: PlanItem) => {
    toast(`Deleted “${deletedItem.title}” from the plan.`)
    form.discard()
    onClose()
  }

  // Only this format lets users choose the type and the parent of an entry.
  const hasTypeAndParent = openedPlan.capabilities.mode === 'canonical_v2'
  const saveLabel = item ? 'Save Entry' : 'Add Entry'
  return (
    <>
      <form className="qv-plan-entry-editor" noValidate onSubmit={form.submit}>
        <ErrorNotices actionRunner={weekdayMove.action} />
        <TextField
          label="Title"
          required
          placeholder="e.g. Monday: Pulled Pork · or · Warm-up scales · or · Camping Gear"
          {...form.field('title')}
          assistantFieldName="itemForm.title"
          autoFocus={!item}
        />
        <TextAreaWithDictation
          label={NOTES_LABELS[values.type] ?? 'Notes'}
          className="qv-plan-notes"
          placeholder="Free-form notes for this item (optional)"
          {...form.field('notes')}
          assistantFieldName="itemForm.notes"
          dictation={{
            label: 'Dictate entry',
            onBusy: setDictating,
            fileName: 'plan-entry',
            messages: DICTATION_TEXTS,
          }}
        />
        {values.type === 'log_entry' && <LogEntryFields form={form} />}
        {hasTypeAndParent && (
          <PlanEntrySettings
            openedPlan={openedPlan}
            latestData={latestData}
            values={values}
            onChange={changeSettings}
          />
        )}
        <EntryScheduleSection form={form} item={item} weekdayMove={weekdayMove} />
        <EntryContentSections
          openedPlan={openedPlan}
          latestData={latestData}
          typeName={values.type}
          componentEdits={values.componentEdits}
          onComponentEditsChange={(componentEdits) => change({ componentEdits })}
          toast={toast}
        />
        <FormFooter
          form={form}
          saveLabel={saving ? 'Saving…' : saveLabel}
          canSave={!isDictating}
          onCancel={discardInputAndClose}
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
          onDeleted={() => handleDeleted(item)}
        />
      )}
    </>
  )
}

/** Labels of the notes field, for types of entries that don't call it "Notes." */
const NOTES_LABELS: Partial<Record<string, string>> = { note: 'Note', log_entry: 'Entry' }
