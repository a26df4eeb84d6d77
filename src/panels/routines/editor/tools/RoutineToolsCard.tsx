import { HintText } from '../../../../kit/ui/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { useRoutineEditorData, useFields } from '../useEditedRoutine.ts'
import { DocumentBindingPicker } from '../documents/DocumentBindingPicker.tsx'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { RoutineToolPicker } from './RoutineToolPicker.tsx'

/** Tools for a single-step routine. In a multi-step routine, each step has its own. */
export function RoutineToolsCard({ edited, personaName }: EditorPartProps) {
  const { allowedTools, suggestedTools, document } = useFields(
    edited,
    'allowedTools',
    'suggestedTools',
    'document',
  )
  const context = useRoutineEditorData(edited)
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
        onChange={(keys) => edited.change({ allowedTools: keys })}
        suggested={suggestedTools}
        userIntegrations={context?.integrations}
        personaName={personaName}
        toolDetails={{
          review_document: (
            <DocumentBindingPicker
              edited={edited}
              label="Which document should this routine review?"
              binding={document}
              onChange={(next) => edited.change({ document: next })}
            />
          ),
        }}
      />
    </EditorSection>
  )
}
