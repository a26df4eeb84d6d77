import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { registerListReload, usePoll, useUnsavedWorkTracker } from '../../kit/data/index.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { VideoEditor } from './brief/VideoEditor.tsx'
import { VideoActivity } from './home/VideoActivity.tsx'
import { VideoAssetsBrowser } from './home/VideoAssetsBrowser.tsx'
import { VideoHome } from './home/VideoHome.tsx'
import { VideoSessions } from './home/VideoSessions.tsx'
import { VideoTopBar } from './home/VideoTopBar.tsx'
import { handleVideoTabShown } from './studio/handleVideoTabShown.ts'
import {
  createVideoStudio,
  type VideoStudioCore,
  type VideoEnvironment,
} from './studio/createVideoStudio.ts'
import { hasUnsentMovieEdits, DISCARD_EDITS_QUESTION } from './studio/edits.ts'
import { pollRenders } from './studio/loadRendersIntoStudio.ts'
import { recoverVideoDraft } from './studio/openVideo.ts'
import { refreshVideoBrief } from './studio/refreshBriefAndRenders.ts'
import { useSyncVideoWithAssistant } from './useSyncVideoWithAssistant.ts'
import { useBriefState, useVideo, useVideoStudio, VideoContext } from './useVideo.ts'
import './video.css'

/**
 * The Video tab: creates short videos, from the idea and the plan to the finished movie and its
 * edits.
 */
export default function VideoStudio({ isShown }: TabProps) {
  const studio = useCreateVideoStudio()
  const container = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (isShown) handleVideoTabShown(studio)
    else if (container.current) pauseAllMedia(container.current)
  }, [studio, isShown])
  return (
    <VideoContext value={studio}>
      <div ref={container} className="qv-video-studio">
        <VideoTopBar />
        <VideoActivity isShown={isShown} />
        <VideoStudioView isShown={isShown} />
      </div>
      <VideoStudioBackgroundTasks isShown={isShown} />
    </VideoContext>
  )
}

function pauseAllMedia(container: HTMLElement) {
  for (const media of container.querySelectorAll<HTMLMediaElement>('video, audio')) media.pause()
}

function VideoStudioView({ isShown }: TabProps) {
  const view = useVideo((state) => state.view)
  const isBriefOpen = useBriefState(({ draft }) => draft !== null)
  if (view === 'sessions') return <VideoSessions />
  if (view === 'assets') return <VideoAssetsBrowser />
  return view === 'editor' && isBriefOpen ? <VideoEditor /> : <VideoHome isShown={isShown} />
}

/**
 * Runs the tasks that continue in every view of the Video tab, such as polling. It renders nothing,
 * so its updates don't re-render the views.
 */
function VideoStudioBackgroundTasks({ isShown }: TabProps) {
  const studio = useVideoStudio()
  const savedRevisionKey = useBriefState(({ saved }) => saved && `${saved.id} ${saved.revision}`)
  const briefOpenCount = useVideo((state) => state.briefOpenCount)
  useSyncVideoWithAssistant(isShown)
  const hasUnsentEdits = () => hasUnsentMovieEdits(studio.getState())
  useUnsavedWorkTracker(hasUnsentEdits, {
    question: DISCARD_EDITS_QUESTION,
    delaysRefresh: () => isShown && hasUnsentEdits(),
  })
  useEffect(
    () => (isShown ? registerListReload(() => refreshVideoBrief(studio)) : undefined),
    [studio, isShown],
  )
  // With a new key, polling restarts and loads the versions immediately. This happens when another
  // brief is opened or a new revision is saved.
  return (
    isShown &&
    savedRevisionKey && <RenderStatusPoll key={`${savedRevisionKey} ${briefOpenCount}`} />
  )
}

const POLL_MS = 12_000

function RenderStatusPoll() {
  const studio = useVideoStudio()
  usePoll((signal) => pollRenders(studio, signal), {
    everyMs: POLL_MS,
    firstRun: 'now',
  })
  return null
}

/**
 * Creates the state of the Video tab once, and keeps the values that it gets from the panel, such
 * as the open conversation, up to date.
 */
function useCreateVideoStudio(): VideoStudioCore {
  const { threadId, model, host, prefillChat, toast, setTabStatus, scope } = useStudio()
  const environment: VideoEnvironment = {
    threadId,
    model,
    ask: prefillChat,
    deliver: host.deliverMessage,
    showNotice: (text, tone = 'info', duration = Infinity) => toast(text, tone, duration),
    setTabStatus: (facts) => setTabStatus('Video', facts),
  }
  const [studio] = useState(() => createVideoStudio({ scope, environment }))
  useLayoutEffect(() => studio.setEnvironment(environment))
  // Restore the unsaved draft before anything else can open a video, such as one that was created
  // in the chat.
  useLayoutEffect(() => recoverVideoDraft(studio), [studio])
  return studio
}
