import { useVersionedForm, type Checks } from '../../../kit/data/index.ts'
import type { MyFactsPerson } from './people.ts'
import type { People } from './usePeopleKnownToAssistant.ts'

/** Props of the editors for a person and their entries. */
export interface EditorProps {
  person: MyFactsPerson
  /** The list of people with its open editor, and the actions for changing it. */
  people: People
}

interface EditorFormOptions<EditedRecord, Values extends object> {
  people: People
  /** The latest version of what the user edits. */
  record: EditedRecord
  /** Returns the form's initial values. */
  getFields: (record: EditedRecord) => Values
  /**
   * Saves the user's input. Also gets the version that the user has edited, so that the service can
   * detect changes by others.
   */
  save: (values: Values, record: EditedRecord) => Promise<unknown>
  /** Whether the fields are read-only during the save. */
  isLockedDuringSave?: boolean
  checks?: Checks<NoInfer<Values>>
}

/**
 * Returns the props for an editor's `EditForm`, including its `form`. Saving reloads the list and
 * closes the editor. If someone else has changed the record in the meantime, the service rejects
 * the first attempt, and the next one is based on the latest version.
 */
export function usePeopleEditorForm<EditedRecord, Values extends object>(
  options: EditorFormOptions<EditedRecord, Values>,
) {
  const { people, record, getFields, save, isLockedDuringSave = false, checks = {} } = options
  const saveAndReloadList = (values: Values, editedRecord: EditedRecord) =>
    people.saveAndReload(() => save(values, editedRecord))
  const { form } = useVersionedForm(record, getFields, saveAndReloadList, {
    onSaved: people.closeEditor,
    // This option makes the fields read-only during the save.
    createsRecord: isLockedDuringSave,
    checks,
  })
  const isOtherSaveRunning = people.isWriting && !form.saving
  return {
    form,
    saveLabel: 'Save all changes',
    canSave: !isOtherSaveRunning,
    noValidate: true,
    onCancel: people.closeEditor,
  }
}
