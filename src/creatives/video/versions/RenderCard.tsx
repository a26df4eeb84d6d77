import { HintText, Section, ServiceDownload, Spinner, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { getRenderPlan } from '../renders.ts'
import { isAwaitingClipReview, hasRenderEndedWithoutFootage } from '../renderStatus.ts'
import type { RenderProgress, VideoRender } from '../renderRecords.ts'
import { ActiveShotOrTimelineEditor } from '../shots/ActiveShotOrTimelineEditor.tsx'
import { SoundtrackPanel } from '../soundtrack/SoundtrackPanel.tsx'
import { useVideoBriefFiles } from '../useVideo.ts'
import { NewClipReview } from './NewClipReview.tsx'
import { ReuseFootageActions, ResumeRenderButton } from './ReuseFootageActions.tsx'
import { RenderPlanActions } from './RenderPlanActions.tsx'
import { ProductionPlanView } from './ProductionPlanView.tsx'
import { VideoRenderHeader } from './VideoRenderHeader.tsx'
import { RenderedVideoPlayer } from './RenderedVideoPlayer.tsx'
import { RenderStatusDetails } from './RenderStatusDetails.tsx'
import { MovieTimeline } from './MovieTimeline.tsx'
import './render-card.css'

interface RenderCardProps {
  render: VideoRender
}

/** Shows one version of the movie, with all actions for it. */
export function RenderCard({ render }: RenderCardProps) {
  const { status, production, progress, message } = render
  const needsClipReview = isAwaitingClipReview(render)
  const needsConfirmation = status === 'awaiting_confirmation'
  const isGenerating = status === 'queued' || status === 'rendering'
  if (hasRenderEndedWithoutFootage(render))
    return (
      <article className="qv-render" aria-label="Chosen version">
        <VideoRenderHeader render={render} />
        <p>{message}</p>
      </article>
    )
  const productionNotes = (
    <ProductionNotesSection render={render} initiallyOpen={needsConfirmation} />
  )
  return (
    <article className="qv-render" aria-label="Chosen version">
      <VideoRenderHeader render={render} />
      <SceneDownloads render={render} />
      {needsClipReview && render.file_id && (
        <NewClipReview render={render} fileId={render.file_id} />
      )}
      {needsConfirmation && <RenderPlanActions render={render} />}
      <p className="qv-render-state" role="status">
        {isGenerating && <Spinner />}
        {message}
        {status === 'rendering' && progress && ` ${describeRenderProgress(progress)}`}
      </p>
      <ResumeRenderButton render={render} />
      {/* The notes contain the plan. If the user still has to confirm it, show them first. */}
      {needsConfirmation && productionNotes}
      {!needsClipReview && <RenderedVideoPlayer render={render} />}
      {!needsClipReview && <MovieTimeline render={render} />}
      <ActiveShotOrTimelineEditor render={render} />
      <ReuseFootageActions render={render} />
      {render.file_id && (status === 'completed' || status === 'partial') && (
        <SoundtrackPanel render={render} />
      )}
      {!needsConfirmation && productionNotes}
      {Boolean(production?.credits_pending) && (
        <HintText>
          One provider request has an uncertain outcome. Check it before you request another shot.
        </HintText>
      )}
    </article>
  )
}

/** Describes how far a video has been generated, for example "Making shot 2 of 3." */
const describeRenderProgress = ({ stage, shot, shot_count }: RenderProgress): string =>
  stage && shot_count > 0 ? `${stage} ${shot} of ${shot_count}.` : ''

function SceneDownloads({ render }: RenderCardProps) {
  const scenes = render.production?.scene_files ?? []
  if (scenes.length === 0) return null
  return (
    <Section title="Download individual scenes">
      <Toolbar>
        {scenes.map(({ scene, seconds, file_id }) => (
          <ServiceDownload key={scene} size="small" href={path`/api/files/${file_id}/download`}>
            Scene {scene} · {seconds}s
          </ServiceDownload>
        ))}
      </Toolbar>
      <HintText>
        Finished scenes include the narration and soundtrack from this movie version.
      </HintText>
    </Section>
  )
}

interface ProductionNotesProps extends RenderCardProps {
  initiallyOpen: boolean
}

function ProductionNotesSection({ render, initiallyOpen }: ProductionNotesProps) {
  const files = useVideoBriefFiles()
  const { reference_notice, prompt } = render.preview
  return (
    <Section
      title="Production notes, automated review & source files"
      initiallyOpen={initiallyOpen}
    >
      <RenderStatusDetails
        result={render.production}
        progress={render.progress}
        active={render.status === 'rendering'}
      />
      <ProductionPlanView plan={getRenderPlan(render)} files={files} expanded={initiallyOpen} />
      {reference_notice && <p>{reference_notice}</p>}
      {prompt && (
        <Section title="Original render direction">
          <pre className="qv-render-prompt">{prompt}</pre>
        </Section>
      )}
    </Section>
  )
}
