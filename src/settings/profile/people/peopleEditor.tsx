import { useVersionedForm, type Checks } from '../../../kit/data/index.ts'
import type { MyFactsPerson } from './people.ts'
import type { People } from './usePeopleKnownToAssistant.ts'

export interface EditorProps {
  person: MyFactsPerson
  people: People
}

/**
 * Form state for an editor. Saving closes the editor and reloads the list. `save` also gets the
 * record that the user has edited, so that the service can detect changes by others.
 */
export function usePeopleEditorForm<EditedRecord, Values extends object>(
  people: People,
  latest: EditedRecord,
  getFields: (record: EditedRecord) => Values,
  save: (values: Values, record: EditedRecord) => Promise<unknown>,
  options: { createsRecord?: boolean; checks?: Checks<NoInfer<Values>> } = {},
) {
  const { form } = useVersionedForm(
    latest,
    getFields,
    (values, original) => people.saveAndReload(() => save(values, original)),
    { onSaved: people.closeEditor, ...options },
  )
  return {
    form,
    formProps: {
      form,
      saveLabel: 'Save all changes',
      canSave: form.saving || !people.isWriting,
      noValidate: true,
      onCancel: people.closeEditor,
    },
  }
}

export const EditorHeading = ({ children }: { children: string }) => (
  <h4 className="qv-profile-heading qv-field-wide">{children}</h4>
)
