/*
 * Renders the storyboard of a finished version from its saved plan, one row per shot. The selected
 * render is only the starting point: the version shown is looked up from it among all renders, and
 * a hint appears if the selection isn't completed. Without a plan, the panel shows either a
 * loading state or an empty state.
 */
import { EmptyState, Hint, PlainList, Toolbar } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { findCompletedVersion, getPlan, type VideoRender } from '../renders.ts'
import type { VideoState } from '../studio/createVideoStudio.ts'
import { getSelectedRender } from '../studio/loadRenders.ts'
import { useVideo } from '../useVideo.ts'
import { RendersLoadingState, useRendersLoaded } from '../versions/RendersLoadingState.tsx'
import { CompletedShotRow } from './CompletedShotRow.tsx'

/**
 * Passes the whole list of renders along with the selection, because the completed version can be
 * a different render from the selected one.
 */
const getCompletedVersion = (state: VideoState): VideoRender | null =>
  findCompletedVersion(getSelectedRender(state), state.renders)

/**
 * Looks at the selected render, not at the one on display. For example, a queued selection gives
 * true even while an earlier completed version fills the panel.
 */
const isSelectedRenderUnfinished = (state: VideoState): boolean => {
  const selectedRender = getSelectedRender(state)
  return selectedRender !== null && selectedRender.status !== 'completed'
}

/** The storyboard of the finished movie, shot by shot. */
export function CurrentStoryboard() {
  const render = useVideo(getCompletedVersion)
  const isPending = useVideo(isSelectedRenderUnfinished)
  const hasLoaded = useRendersLoaded()
  const plan = render && getPlan(render)
  if (!plan && !hasLoaded) return <RendersLoadingState />
  // Reached only after loading has ended, so a missing plan now means there is nothing to show,
  // whether the render or just its plan is absent.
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
        <Hint as="span">
          {plan.seconds}s · {plural(plan.shots.length, 'shot')}
        </Hint>
      </Toolbar>
      <Hint>
        This view follows this completed version’s timeline. The Brief and Planning storyboard
        retain your saved creative direction. Shot direction describes the requested result; the
        frame shows the delivered media.
      </Hint>
      {isPending && (
        <Hint>
          The selected replacement or render is still pending. This storyboard shows the completed
          source movie until a full version is assembled.
        </Hint>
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
