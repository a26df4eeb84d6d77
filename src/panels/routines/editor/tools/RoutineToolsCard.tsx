import { Hint } from '../../../../kit/ui/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { useRoutineContext, useFields } from '../createEditedRoutine.ts'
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
  const context = useRoutineContext(edited)
  return (
    <EditorSection title={`Tools ${personaName} can use`}>
      {suggestedTools.length > 0 && (
        <Hint>
          <UiIcon name="sparkles" className="qv-text-icon" /> AI pre-selected tools based on your
          description. Adjust as needed.
        </Hint>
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
