import { EmptyState, Hint, List, Section } from '../../../kit/ui/index.ts'
import { completedVersion, planOf, type VideoRender } from '../renders.ts'
import type { VideoState } from '../studio/createVideoStudio.ts'
import { shownRender } from '../studio/loadRenders.ts'
import { useVideo } from '../useVideo.ts'
import { CompletedShotRow } from './CompletedShotRow.tsx'

const completedOf = (state: VideoState): VideoRender | null =>
  completedVersion(shownRender(state), state.renders)

/** What the finished movie shows, shot by shot. */
export function CurrentStoryboard() {
  const render = useVideo(completedOf)
  const isPending = useVideo((state) => {
    const shown = shownRender(state)
    return shown !== null && shown.status !== 'completed'
  })
  const plan = render && planOf(render)
  if (!plan)
    return (
      <EmptyState
        icon="play"
        title="No completed movie yet"
        text="Use the Planning storyboard to create the first version."
      />
    )
  return (
    <Section
      title="Current video storyboard"
      folds="never"
      hint={`${plan.seconds}s · ${plan.shots.length} shots`}
    >
      <Hint as="div">
        <p>Storyboard for video version {render.id}</p>
        <p>
          This view follows this completed version’s timeline. The Brief and Planning storyboard
          retain your saved creative direction. Shot direction describes the requested result; the
          frame shows the delivered media.
        </p>
        {isPending && (
          <p>
            The selected replacement or render is still pending. This storyboard shows the completed
            source movie until a full version is assembled.
          </p>
        )}
      </Hint>
      <List aria-label="Shots">
        {plan.shots.map((shot) => (
          <CompletedShotRow key={shot.index} render={render} shot={shot} />
        ))}
      </List>
    </Section>
  )
}
