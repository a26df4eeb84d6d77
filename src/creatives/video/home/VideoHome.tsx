import { Button, ErrorNotices, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { useWorkspaceItems } from '../../items/useCreativeWorkspace.ts'
import type { TabProps } from '../../panel/defineTab.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { NEW_VIDEO_PROMPT } from '../prompts.ts'
import { openOrResumeVideo, startNewVideoBrief } from '../studio/openVideo.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { useSavedVideos } from './useSavedVideos.ts'
import { PoweredByList } from './intro/PoweredByList.tsx'
import { VideoStudioPromo } from './intro/VideoStudioPromo.tsx'
import './home.css'

/** The start page of the Video tab, for creating videos and opening existing ones. */
export function VideoHome({ isShown }: TabProps) {
  const studio = useVideoStudio()
  const { prefillChat } = useStudio()
  const { busy, openingVideoId } = useVideo((state) => ({
    busy: state.busy,
    openingVideoId: state.openingVideoId,
  }))
  const models = useVideo(({ options }) => options?.video_models)
  const items = useWorkspaceItems()
  const recent = useSavedVideos()
  return (
    <div className="qv-video-home">
      <ContinueEditingVideoCard />
      <VideoStudioPromo active={isShown} />
      <div className="qv-video-start">
        <h2>Tell Quorvin what to create.</h2>
        <p>
          Start with an idea, a script or a reference. Quorvin can make a short clip or plan scenes
          for a longer video. You can refine each shot afterward.
        </p>
        <Toolbar>
          <Button tone="primary" icon="sparkles" onClick={() => prefillChat(NEW_VIDEO_PROMPT)}>
            Create with Quorvin
          </Button>
          <Button disabled={busy} onClick={() => startNewVideoBrief(studio, 'simple')}>
            Simple video
          </Button>
          <Button disabled={busy} onClick={() => startNewVideoBrief(studio, 'full')}>
            Full production
          </Button>
        </Toolbar>
        <HintText>Start in chat, or open an editor for direct control.</HintText>
      </div>
      <ErrorNotices loadState={items} />
      {recent.length > 0 && (
        <Section title="Recent sessions" collapsible="never">
          <Toolbar>
            {recent.slice(0, 3).map(({ id, name }) => (
              <Button
                key={id}
                className="qv-video-name"
                busy={openingVideoId === id}
                disabled={busy}
                icon="play"
                onClick={() => openOrResumeVideo(studio, id)}
              >
                <span>{name}</span>
              </Button>
            ))}
            <Button tone="quiet" onClick={() => studio.setState({ view: 'sessions' })}>
              View all sessions
            </Button>
          </Toolbar>
        </Section>
      )}
      <PoweredByList models={models} />
      <Section title="How video creation works">
        <p>
          Quorvin plans scenes, renders short shots, then assembles them with captions and
          narration.
        </p>
        <p>
          Uploaded reference clips guide planning; they are not automatically inserted into the
          finished video.
        </p>
      </Section>
    </div>
  )
}

/**
 * Link on the start page that returns to the open video brief. It also says whether the brief has
 * unsaved changes.
 */
function ContinueEditingVideoCard() {
  const studio = useVideoStudio()
  const { title, isUnsaved } = useBriefState(({ draft, dirty }) => ({
    title: draft?.title,
    isUnsaved: dirty,
  }))
  if (title === undefined) return null
  return (
    <div className="qv-video-open qv-shape-container">
      <div>
        <strong>{title || 'Untitled video'}</strong>
        <HintText>{isUnsaved ? 'Open · unsaved changes' : 'Open'}</HintText>
      </div>
      <Button tone="primary" onClick={() => studio.setState({ view: 'editor' })}>
        Continue editing
      </Button>
    </div>
  )
}
