import { Button, HelpTrigger, Hint, Toolbar } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { MAX_SCENES } from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { PlanningSceneCard } from './PlanningSceneCard.tsx'

/** The scenes as they are planned. */
export function PlanningStoryboard() {
  const studio = useVideoStudio()
  const { busy, resting } = useVideo((state) => ({ busy: state.busy, resting: state.resting }))
  const count = useProject(({ scenes }) => scenes.length)
  const add = () =>
    studio.change((project) => ({
      ...project,
      scenes: [...project.scenes, { visual: '', copy: '' }],
    }))
  return (
    <section className="qv-storyboard" data-panel-section="Video storyboard">
      <Toolbar>
        <h3>Storyboard · {plural(count, 'scene')}</h3>
        <HelpTrigger title="Storyboard">
          The Storyboard controls the order and desired actions. Quorvin turns scenes into short
          render shots; one scene may require more than one shot. Save changes before generating
          again.
        </HelpTrigger>
        <Button size="small" tone="quiet" onClick={() => studio.set({ section: 'Brief' })}>
          Back to Brief
        </Button>
        <Button
          size="small"
          icon="sparkles"
          disabled={busy}
          onClick={() => void askVideoAssistant(studio, 'storyboard')}
        >
          Build or rewrite with Quorvin
        </Button>
      </Toolbar>
      {count === 0 && (
        <Hint>
          Scenes are optional. Add one for a specific moment, or let Quorvin plan from your brief.
        </Hint>
      )}
      {Array.from({ length: count }, (_, place) => (
        <PlanningSceneCard key={place} place={place} />
      ))}
      <Toolbar>
        <Button icon="add" disabled={resting || count >= MAX_SCENES} onClick={add}>
          Add scene
        </Button>
      </Toolbar>
      <Hint>
        Save the Brief and Storyboard together. Adding or removing a planning scene changes the
        brief revision. Use the timeline editor to add, replace, move or remove shots in a finished
        movie while retaining its other footage.
      </Hint>
    </section>
  )
}
