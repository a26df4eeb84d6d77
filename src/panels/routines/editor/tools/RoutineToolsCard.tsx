/*
 * Connects the tool picker to the routine's form. The selection, the suggestions and the document
 * binding are read from the routine store, and a change is written back as a partial form update
 * that names only the field concerned. The user's connections come separately from the editor
 * data, which may still be undefined. No limit and no hidden groups are passed, so the picker
 * shows no limit notice here.
 */
import { HintText } from '../../../../kit/ui/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { useRoutineEditorData, useRoutineFormFields } from '../routineStoreHooks.ts'
import { DocumentBindingPicker } from '../documents/DocumentBindingPicker.tsx'
import { EditorSection, type SharedEditorProps } from '../EditorSection.tsx'
import { RoutineToolPicker } from './RoutineToolPicker.tsx'

/** Tools for a single-step routine. In a multi-step routine, each step has its own. */
export function RoutineToolsCard({ routineStore, personaName }: SharedEditorProps) {
  // The local name document is the routine's document binding and hides the browser's global of
  // that name within this component. Its picker is filed under the key review_document, which has
  // to match the key in the catalog for it to appear below that row.
  const { allowedTools, suggestedTools, document } = useRoutineFormFields(
    routineStore,
    'allowedTools',
    'suggestedTools',
    'document',
  )
  const editorData = useRoutineEditorData(routineStore)
  return (
    <EditorSection title={`Tools ${personaName} can use`}>
      {suggestedTools.length > 0 && (
        <HintText>
          <UiIcon name="sparkles" className="qv-text-icon" /> AI pre-selected tools based on your
          description. Adjust as needed.
        </HintText>
      )}
      <RoutineToolPicker
        value={allowedTools}
        onChange={(keys) => routineStore.changeForm({ allowedTools: keys })}
        suggested={suggestedTools}
        userIntegrations={editorData?.integrations}
        personaName={personaName}
        toolDetails={{
          review_document: (
            <DocumentBindingPicker
              routineStore={routineStore}
              label="Which document should this routine review?"
              binding={document}
              onChange={(next) => routineStore.changeForm({ document: next })}
            />
          ),
        }}
      />
    </EditorSection>
  )
}
