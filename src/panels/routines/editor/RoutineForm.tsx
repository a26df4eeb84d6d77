import { useEffect, useRef } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { ActionError, SupportCallout } from '../../../kit/ui/index.ts'
import {
  RoutineDetailsSection,
  RoutineAudienceSection,
  RoutineTypeSection,
} from './RoutineDetailsSection.tsx'
import { CompareDocumentsSection } from './comparison/CompareDocumentsSection.tsx'
import { ConformanceDocumentsCard } from './comparison/ConformanceDocumentsCard.tsx'
import { useFields } from './useEditedRoutine.ts'
import { OutputDestinationsSection } from './destinations/OutputDestinationsSection.tsx'
import { MultiStepSuggestionNotice } from './drafting/RoutineDraftStatus.tsx'
import type { EditorPartProps } from './EditorSection.tsx'
import { saveFieldLabel } from './save.ts'
import { ScheduleSection } from './schedule/ScheduleSection.tsx'
import { StepsEditor } from './steps/StepsEditor.tsx'
import { RoutineTaskSection } from './RoutineTaskSection.tsx'
import { RoutineToolsCard } from './tools/RoutineToolsCard.tsx'

interface RoutineFormProps extends EditorPartProps {
  /**
   * True while the service reads the documents that a new routine will compare. All fields are then
   * disabled.
   */
  isPlanLoading: boolean
  onSubmit: () => void
  onOpen: (id: number) => void
}

/** All sections of the editor for one routine. */
export function RoutineForm({ isPlanLoading, onSubmit, onOpen, ...part }: RoutineFormProps) {
  const { edited } = part
  const isNew = useStore(edited, ({ id }) => id === null)
  const context = useStore(edited, (state) => state.context)
  const { routine_mode, shape, is_conformance_recipe } = useFields(
    edited,
    'routine_mode',
    'shape',
    'is_conformance_recipe',
  )
  const isComparing = routine_mode === 'compare'
  if (!context) return null
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        onSubmit()
      }}
    >
      <fieldset className="qv-routine-form" disabled={isPlanLoading}>
        <RoutineSaveErrors {...part} isComparing={isComparing} />
        {context.isAdmin && <RoutineAudienceSection {...part} />}
        <RoutineDetailsSection {...part} />
        {isNew && <RoutineTypeSection {...part} />}
        {!isComparing && <MultiStepSuggestionNotice {...part} />}
        {isComparing ? <CompareDocumentsSection {...part} /> : <RoutineTaskSection {...part} />}
        {!isComparing &&
          shape === 'multi' &&
          (is_conformance_recipe ? (
            <ConformanceDocumentsCard edited={edited} onOpen={onOpen} />
          ) : (
            <StepsEditor edited={edited} onOpen={onOpen} />
          ))}
        <ScheduleSection {...part} />
        {!isComparing && shape !== 'multi' && <RoutineToolsCard {...part} />}
        <OutputDestinationsSection {...part} />
      </fieldset>
    </form>
  )
}

/** Lists the errors of the last save, and scrolls itself into view when there are new ones. */
function RoutineSaveErrors({
  edited,
  personaName,
  isComparing,
}: EditorPartProps & { isComparing: boolean }) {
  const error = useStore(edited, (state) => state.error)
  const errors = useStore(edited, (state) => state.errors)
  const container = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (error) container.current?.scrollIntoView({ block: 'start', behavior: getScrollBehavior() })
  }, [error, errors])
  if (!error) return null
  const otherErrors = Object.entries(errors).filter(([, text]) => text !== error)
  return (
    <div ref={container}>
      <ActionError onDismiss={edited.clearError}>
        {error}
        {otherErrors.length > 0 && (
          <ul>
            {otherErrors.map(([field, text]) => (
              <li key={field}>
                <strong>{saveFieldLabel(field, personaName)}:</strong> {text}
              </li>
            ))}
          </ul>
        )}
        {isComparing && (
          <SupportCallout
            className="qv-routine-help-line"
            surroundingTexts={['Need a hand?', '.']}
          />
        )}
      </ActionError>
    </div>
  )
}
