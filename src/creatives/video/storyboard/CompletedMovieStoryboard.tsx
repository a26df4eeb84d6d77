/*
 * Shows the shots of a completed movie, read from the plan stored with its render. Two selectors
 * derive everything from the video state: one finds the completed movie that belongs to the
 * selection, the other tells whether the selection itself is still unfinished. That is why the
 * user can see an older movie's shots together with a note about the pending one.
 */
import { EmptyState, HintText, PlainList, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  findCompletedMovieForStoryboard,
  getRenderPlan,
  getSelectedOrFirstRender,
} from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import type { VideoState } from '../studio/videoState.ts'
import { useVideo } from '../useVideo.ts'
import {
  VideoRendersLoadingState,
  useHaveRendersLoaded,
} from '../versions/VideoRendersLoadingState.tsx'
import { CompletedShotRow } from './CompletedShotRow.tsx'

const getCompletedMovieForSelection = (state: VideoState): VideoRender | null =>
  findCompletedMovieForStoryboard(getSelectedOrFirstRender(state), state.renders)

/**
 * With no selection this is false, so the note about a pending render stays hidden. Any status
 * other than `completed` counts as unfinished.
 */
const isSelectedRenderUnfinished = (state: VideoState): boolean => {
  const selectedRender = getSelectedOrFirstRender(state)
  return selectedRender !== null && selectedRender.status !== 'completed'
}

/** The storyboard of the finished movie, shot by shot. */
export function CompletedMovieStoryboard() {
  const render = useVideo(getCompletedMovieForSelection)
  const isSelectionUnfinished = useVideo(isSelectedRenderUnfinished)
  const hasLoaded = useHaveRendersLoaded()
  // The plan is null without a render, so a plan that exists also proves that `render` is set for
  // the JSX below.
  const plan = render && getRenderPlan(render)
  // This has to come before the empty state, which would otherwise claim that there is no movie
  // while the renders are still loading. A plan that is already available is shown without
  // waiting.
  if (!plan && !hasLoaded) return <VideoRendersLoadingState />
  if (!plan)
    return (
      <EmptyState
        icon="play"
        title="No completed movie yet"
        text="Use the Planning storyboard to create the first version."
      />
    )
  return (
    <section className="qv-storyboard" data-panel-section="Current video storyboard">
      <Toolbar>
        <h3>Storyboard for video version {render.id}</h3>
        <HintText as="span">
          {plan.seconds}s · {formatCountWithNoun(plan.shots.length, 'shot')}
        </HintText>
      </Toolbar>
      <HintText>
        This view follows this completed version’s timeline. The Brief and Planning storyboard
        retain your saved creative direction. Shot direction describes the requested result; the
        frame shows the delivered media.
      </HintText>
      {isSelectionUnfinished && (
        <HintText>
          The selected replacement or render is still pending. This storyboard shows the completed
          source movie until a full version is assembled.
        </HintText>
      )}
      <PlainList className="qv-storyboard-shots" aria-label="Shots">
        {plan.shots.map((shot) => (
          <li key={shot.index}>
            <CompletedShotRow render={render} shot={shot} />
          </li>
        ))}
      </PlainList>
    </section>
  )
}
