import { Badge, Button, HintText, PlainList } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { videoReadinessSteps, type ReadinessStep } from '../readiness.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { openSoundSection } from './GenerateButtons.tsx'
import { useGenerationBlockReason } from './readinessHooks.ts'

/** The checklist of what a video still needs before it can be generated. */
export function VideoReadinessChecklist() {
  const studio = useVideoStudio()
  const blockReason = useGenerationBlockReason()
  const busy = useVideo((state) => state.busy)
  const steps = useVideoReadinessSteps()
  return (
    <section
      className="qv-video-readiness"
      aria-label="Video readiness checklist"
      // Don't announce changes to the checklist while an action runs, because the action's button
      // already announces the progress.
      aria-live={busy ? 'off' : 'polite'}
    >
      <h3>{blockReason ? 'Before you generate' : 'Ready to generate'}</h3>
      <PlainList>
        {steps.map(({ key, label, done, detail }) => (
          <li key={key} data-done={done}>
            <span>{label}</span>
            <Badge tone={done ? 'success' : 'warning'}>{done ? 'Done' : 'Needed'}</Badge>
            {!done && (
              <HintText as="div">
                {detail}{' '}
                {key === 'audio' && (
                  <Button size="small" icon="audio" onClick={() => openSoundSection(studio)}>
                    Review audio
                  </Button>
                )}
              </HintText>
            )}
          </li>
        ))}
      </PlainList>
      {busy && (
        <HintText>
          Finishing the current action. Generation will be available when it completes.
        </HintText>
      )}
      {!blockReason && (
        <HintText>
          Choose Generate video or an 8-second test. You review the plan before you confirm it.
        </HintText>
      )}
    </section>
  )
}

/**
 * Returns the steps that the checklist for a video shows. They are compared as a string, so that
 * typing only re-renders the list when a step changes.
 */
function useVideoReadinessSteps(): ReadinessStep[] {
  const { threadId } = useStudio()
  const options = useVideo((state) => state.options)
  const steps = useBrief((project) =>
    JSON.stringify(videoReadinessSteps({ project, options, threadId })),
  )
  return JSON.parse(steps) as ReadinessStep[]
}
