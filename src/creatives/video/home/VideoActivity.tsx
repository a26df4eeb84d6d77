import { useEffect, useEffectEvent } from 'react'
import { useClock } from '../../../kit/data/index.ts'
import { Button, Notice, Spinner } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { assistantResults } from '../../results.ts'
import { useNewlyCreatedItem } from '../../useNewlyCreatedItem.ts'
import { getSelectedOrFirstRender } from '../renders.ts'
import { isRenderRunning } from '../renderStatus.ts'
import { loadVideoOptions } from '../studio/handleVideoTabShown.ts'
import { hasUnsentMovieEdits } from '../studio/edits.ts'
import { openVideo } from '../studio/openVideo.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import './activity.css'

interface VideoActivityProps {
  isShown: boolean
}

/**
 * Notices about background activity: a new video from the chat, a plan that is being prepared, or a
 * shot that is being generated.
 */
export const VideoActivity = ({ isShown }: VideoActivityProps) => (
  <>
    <NewVideoNotice isShown={isShown} />
    <VideoServiceAndDraftWarnings />
    <PendingShotNotice />
    <VideoPlanProgress />
    <AssistantQuestionNotice />
  </>
)

/**
 * Shows a notice about a video that the assistant has just created. Also opens the video
 * automatically, unless the user has unsaved changes or another action is running.
 */
function NewVideoNotice({ isShown }: VideoActivityProps) {
  const studio = useVideoStudio()
  const { scope } = useStudio()
  const { openVideoId, hasUnsavedBrief } = useBriefState((state) => ({
    openVideoId: state.saved?.id,
    hasUnsavedBrief: state.dirty,
  }))
  const { busy, hasUnsentEdits } = useVideo((state) => ({
    busy: state.busy,
    hasUnsentEdits: hasUnsentMovieEdits(state),
  }))
  const hasUnsavedWork = hasUnsavedBrief || hasUnsentEdits
  const { result, dismiss } = useNewlyCreatedItem('creative_video', scope, openVideoId)
  const openCreatedVideo = () => result && void openVideo(studio, result.id, { isAutomatic: true })
  const openAutomatically = useEffectEvent(() => {
    if (!result) return
    // Open the new video immediately or not at all. Opening it later could replace work that the
    // user has started in the meantime. `isFirstUse` only returns true once, so call it in any case.
    const isNew = assistantResults.isFirstUse(result, 'open video')
    if (isNew && !hasUnsavedWork && !busy) openCreatedVideo()
  })
  useEffect(() => {
    if (isShown) openAutomatically()
  }, [result, isShown])
  if (!result) return null
  return (
    <Notice tone="success" onDismiss={dismiss} dismissLabel="Dismiss new video notice">
      Quorvin saved “{result.title}”.{' '}
      {hasUnsavedWork
        ? 'Save or discard your current edits to open the new video.'
        : 'Your new video is ready.'}{' '}
      <Button size="small" disabled={hasUnsavedWork || busy} onClick={openCreatedVideo}>
        Open new video
      </Button>
    </Notice>
  )
}

function VideoServiceAndDraftWarnings() {
  const studio = useVideoStudio()
  const { optionsError, isServiceOutdated } = useVideo((state) => ({
    optionsError: state.optionsError,
    isServiceOutdated: state.options !== null && !state.options.generate_authorization_version,
  }))
  const isDraftStored = useBriefState((state) => state.isDraftStored)
  return (
    <>
      {!isDraftStored && (
        <Notice tone="warning">
          Browser draft recovery is unavailable. Save before closing this panel.
        </Notice>
      )}
      {optionsError && (
        <Notice tone="error" onRetry={() => void loadVideoOptions(studio)}>
          {optionsError}
        </Notice>
      )}
      {isServiceOutdated && (
        <Notice tone="error">
          Video creation is temporarily unavailable while the video service is updated. Your saved
          brief is safe.
        </Notice>
      )}
    </>
  )
}

function PendingShotNotice() {
  const shot = useVideo((state) => {
    const selectedRender = getSelectedOrFirstRender(state)
    return state.awaitedShot && selectedRender && isRenderRunning(selectedRender)
      ? state.awaitedShot.shot
      : null
  })
  if (shot === null) return null
  return (
    <div className="qv-video-activity" role="status">
      <Spinner />
      <div>
        <strong>Rendering shot {shot} for review</strong>
        <p>
          Stay here while Quorvin renders the edited clip. Your current full movie remains
          unchanged.
        </p>
        <p>
          The panel checks progress every 12 seconds. When this clip is ready, watch it here and
          choose whether to assemble a new full movie. Chat and notifications also receive the
          result.
        </p>
      </div>
    </div>
  )
}

function VideoPlanProgress() {
  const since = useVideo((state) => state.preparingSince)
  return since === null ? null : <VideoPlanProgressDetails startedAt={since} />
}

function VideoPlanProgressDetails({ startedAt }: { startedAt: number }) {
  const seconds = useClock(1000, (now) => Math.max(0, Math.floor((now - startedAt) / 1000)))
  return (
    <div className="qv-video-activity" role="status">
      <Spinner />
      <div>
        <strong>Preparing your video…</strong>
        <p>
          Checking references and arranging shots ·{' '}
          <span aria-hidden="true">{seconds}s elapsed</span>
        </p>
        <p>
          Keep this panel open until the render is queued. This can take a few minutes. No video
          starts until you confirm the plan.
        </p>
        <p>Any essential question appears here or in your conversation.</p>
      </div>
    </div>
  )
}

/** Shows a question that the assistant has asked about a video, if its conversation isn't open. */
function AssistantQuestionNotice() {
  const studio = useVideoStudio()
  const { threadId, host } = useStudio()
  const question = useVideo((state) => state.question)
  if (!question || question.threadId === threadId) return null
  const dismissQuestion = () => studio.setState({ question: null })
  return (
    <Notice onDismiss={dismissQuestion}>
      <strong>Quorvin asks:</strong> {question.text}{' '}
      <Button size="small" onClick={() => host.openConversation(question.threadId)}>
        Answer in chat
      </Button>
    </Notice>
  )
}
