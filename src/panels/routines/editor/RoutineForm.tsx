import { useEffect, useRef } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { ActionError, SupportCallout } from '../../../kit/ui/index.ts'
import { RoutineAudienceSection } from './RoutineAudienceSection.tsx'
import { RoutineDetailsSection } from './RoutineDetailsSection.tsx'
import { RoutineTypeSection } from './RoutineTypeSection.tsx'
import { CompareDocumentsSection } from './conformance/CompareDocumentsSection.tsx'
import { ConformanceDocumentsCard } from './conformance/ConformanceDocumentsCard.tsx'
import { useRoutineEditorData, useRoutineFormFields } from './routineStoreHooks.ts'
import { OutputDestinationsSection } from './destinations/OutputDestinationsSection.tsx'
import { MultiStepSuggestionNotice } from './drafting/RoutineDraftStatus.tsx'
import type { SharedEditorProps } from './EditorSection.tsx'
import { saveFieldLabel } from './saveErrors.ts'
import { ScheduleSection } from './schedule/ScheduleSection.tsx'
import { StepsEditor } from './steps/StepsEditor.tsx'
import { RoutineTaskSection } from './RoutineTaskSection.tsx'
import { RoutineToolsCard } from './tools/RoutineToolsCard.tsx'

interface RoutineFormProps extends SharedEditorProps {
  /**
   * True while the service reads the documents that a new routine will compare. All fields are then
   * disabled.
   */
  isPlanLoading: boolean
  onSubmit: () => void
  /** Opens another routine on top of this one, which keeps its unsaved changes. */
  onOpenRoutine: (id: number) => void
}

/** All sections of the editor for one routine. */
export function RoutineForm(props: RoutineFormProps) {
  const { isPlanLoading, onSubmit, onOpenRoutine, ...sharedProps } = props
  const { routineStore } = sharedProps
  const isNew = useStore(routineStore, ({ id }) => id === null)
  const editorData = useRoutineEditorData(routineStore)
  const {
    routine_mode,
    shape,
    is_conformance_recipe: isExistingComparison,
  } = useRoutineFormFields(routineStore, 'routine_mode', 'shape', 'is_conformance_recipe')
  const isNewComparison = routine_mode === 'compare'
  const isMultiStep = shape === 'multi'
  if (!editorData) return null
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        onSubmit()
      }}
    >
      <fieldset className="qv-routine-form" disabled={isPlanLoading}>
        <RoutineSubmitErrors {...sharedProps} />
        {editorData.isAdmin && <RoutineAudienceSection {...sharedProps} />}
        <RoutineDetailsSection {...sharedProps} />
        {isNew && <RoutineTypeSection {...sharedProps} />}
        {isNewComparison ? (
          <CompareDocumentsSection {...sharedProps} />
        ) : (
          <>
            <MultiStepSuggestionNotice {...sharedProps} />
            <RoutineTaskSection {...sharedProps} />
            {isMultiStep && !isExistingComparison && (
              <StepsEditor routineStore={routineStore} onOpenRoutine={onOpenRoutine} />
            )}
            {isMultiStep && isExistingComparison && (
              <ConformanceDocumentsCard routineStore={routineStore} onOpenRoutine={onOpenRoutine} />
            )}
          </>
        )}
        <ScheduleSection {...sharedProps} />
        {!isNewComparison && !isMultiStep && <RoutineToolsCard {...sharedProps} />}
        <OutputDestinationsSection {...sharedProps} />
      </fieldset>
    </form>
  )
}

/** Shows why the routine wasn't saved, and scrolls itself into view when there are new errors. */
function RoutineSubmitErrors({ routineStore, personaName }: SharedEditorProps) {
  const submitError = useStore(routineStore, (state) => state.submitError)
  const fieldErrors = useStore(routineStore, (state) => state.fieldErrors)
  const { routine_mode } = useRoutineFormFields(routineStore, 'routine_mode')
  const container = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (submitError)
      container.current?.scrollIntoView({ block: 'start', behavior: getScrollBehavior() })
  }, [submitError, fieldErrors])
  if (!submitError) return null
  const otherErrors = Object.entries(fieldErrors).filter(([, text]) => text !== submitError)
  return (
    <div ref={container}>
      <ActionError onDismiss={routineStore.clearError}>
        {submitError}
        {otherErrors.length > 0 && (
          <ul>
            {otherErrors.map(([field, text]) => (
              <li key={field}>
                <strong>{saveFieldLabel(field, personaName)}:</strong> {text}
              </li>
            ))}
          </ul>
        )}
        {routine_mode === 'compare' && (
          <SupportCallout
            className="qv-routine-help-line"
            surroundingTexts={['Need a hand?', '.']}
          />
        )}
      </ActionError>
    </div>
  )
}
