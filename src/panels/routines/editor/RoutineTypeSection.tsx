import { SegmentedControlField } from '../../../kit/ui/index.ts'
import { EditorSection, type SharedEditorProps } from './EditorSection.tsx'
import type { RoutineEditForm } from './form.ts'
import { useRoutineFormFields } from './routineStoreHooks.ts'

const TYPES = [
  { value: 'auto', label: 'Auto' },
  { value: 'single', label: 'Single' },
  { value: 'multi', label: 'Multi-step' },
  { value: 'compare', label: 'Compare documents' },
] as const

/** Lets the user choose the type of a new routine. */
export function RoutineTypeSection({ routineStore, personaName }: SharedEditorProps) {
  const { routine_mode: selectedType } = useRoutineFormFields(routineStore, 'routine_mode')
  return (
    <EditorSection title="Routine type">
      <SegmentedControlField
        label="Routine type"
        hideLabel
        options={TYPES}
        help={getRoutineTypeDescriptions(personaName)[selectedType]}
        value={selectedType}
        onChange={(type) =>
          routineStore.changeForm((form) => ({
            routine_mode: type,
            shape: getShapeForRoutineType(type, form),
          }))
        }
      />
    </EditorSection>
  )
}

/**
 * Returns whether a routine has one step or several after the user has changed its type. With the
 * type "Auto", a routine that already has steps stays as it is.
 */
function getShapeForRoutineType(
  type: RoutineEditForm['routine_mode'],
  { shape, steps }: RoutineEditForm,
): RoutineEditForm['shape'] {
  if (type === 'auto') return steps.length > 0 ? shape : 'single'
  return type === 'single' ? 'single' : 'multi'
}

const getRoutineTypeDescriptions = (personaName: string) => ({
  auto: `Let ${personaName} decide whether your task is best done by one routine, or several specialist routines working in parallel.`,
  single: 'One routine does the work end-to-end. Best for focused tasks.',
  multi:
    'A parent routine spawns several specialist sub-routines that run in parallel, then combines their outputs. Best for complex, multi-source tasks.',
  compare: `Pick two or more documents, mark one as the target and the rest as references. ${personaName} builds a routine that reviews each document, then compares the target against the references and produces a conformance report. Best for submittal vs. spec, spec vs. drawing, or any document conformance check.`,
})
