import { Button, HintText, Section } from '../../../../kit/ui/index.ts'
import { groupStepsByDocument, describeReadingSteps, type StepGroup } from '../../documentSteps.ts'
import { countStepOutcomes } from '../../routines.ts'
import { useRoutineFormFields } from '../routineStoreHooks.ts'
import { EditorSection, type SharedEditorProps } from '../EditorSection.tsx'
import type { RoutineStep } from '../form.ts'

interface ConformanceDocumentsCardProps extends Pick<SharedEditorProps, 'routineStore'> {
  /** Opens the routine that runs as a step, on top of this editor. */
  onOpenRoutine: (id: number) => void
}

/**
 * Lists the documents that a comparison reads, each with the steps that read it. The service calls
 * a comparison "conformance."
 */
export function ConformanceDocumentsCard({
  routineStore,
  onOpenRoutine,
}: ConformanceDocumentsCardProps) {
  const { conformance_documents, steps } = useRoutineFormFields(
    routineStore,
    'conformance_documents',
    'steps',
  )
  return (
    <EditorSection title="Documents Quorvin reads">
      <HintText>
        Large files are shown as one document here. Expand a document only when you need to inspect
        its individual reading sections.
      </HintText>
      {groupStepsByDocument(conformance_documents, steps).map((group) => (
        <Section
          // Use the key of the first step that reads the document, because several documents can
          // have the same name.
          key={group.steps[0]?.task_key ?? group.name}
          title={`${group.name} — ${describeReadingSteps(group)}`}
          hint={describeDocumentProgress(group)}
          hidesTitleFromAssistant
          mountOnOpen
        >
          <ol className="qv-routine-steps">
            {group.steps.map(({ task_key, name, run_status, reuse_existing_id }) => (
              <li key={task_key}>
                {reuse_existing_id ? (
                  <Button
                    tone="quiet"
                    size="small"
                    onClick={() => onOpenRoutine(reuse_existing_id)}
                  >
                    {name}
                  </Button>
                ) : (
                  name
                )}
                {run_status && ` · ${run_status}`}
              </li>
            ))}
          </ol>
        </Section>
      ))}
    </EditorSection>
  )
}

function describeDocumentProgress({ steps }: StepGroup<Pick<RoutineStep, 'run_status'>>): string {
  const { done, failed } = countStepOutcomes(steps.map(({ run_status }) => run_status))
  if (failed > 0) return `${failed} failed · ${done}/${steps.length} complete`
  return done === steps.length ? `${done}/${steps.length} complete` : `${steps.length} ready`
}
