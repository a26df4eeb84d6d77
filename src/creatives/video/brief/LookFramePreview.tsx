import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, HintText, ServiceDownload, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { createLookFrame, selectLookFrame, getLookFrameSubject } from '../studio/lookFrame.ts'
import { useBriefState, useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useIsAudioDriven, useVideoServiceBlockReason } from './readinessHooks.ts'

/**
 * Lets the user generate a look frame: one still image that shows what the video would look like.
 */
export function LookFramePreview({ isTitled = false }) {
  const studio = useVideoStudio()
  const fileId = useVideo(({ lookFrame }) => lookFrame.fileId)
  const generation = useActionRunner()
  const isAudioDriven = useIsAudioDriven()
  const serviceBlockReason = useVideoServiceBlockReason()
  const hasSubject = useBrief((project) => getLookFrameSubject(project) !== '')
  const blockReason =
    serviceBlockReason ||
    (hasSubject ? '' : 'Describe your idea first so Quorvin knows what the still should show.')
  return (
    <section className="qv-video-look" aria-label="Still image preview">
      {isTitled && <strong>Preview the look</strong>}
      <HintText>
        {isAudioDriven
          ? 'Choose the result as your animation reference.'
          : 'You can choose this image as the opening frame.'}
      </HintText>
      {fileId !== null && <GeneratedLookFrame fileId={fileId} isAudioDriven={isAudioDriven} />}
      <Toolbar>
        <Button
          icon="image"
          busy={generation.busy}
          disabled={blockReason !== ''}
          onClick={() => void generation.run('look', () => createLookFrame(studio))}
        >
          {fileId === null ? 'Generate still preview' : 'Generate another still preview'}
        </Button>
        {fileId !== null && <LookFrameActions fileId={fileId} isAudioDriven={isAudioDriven} />}
      </Toolbar>
      {(generation.busy || blockReason) && (
        <HintText>
          {generation.busy
            ? 'Creating your still image. This may take a few minutes.'
            : blockReason}
        </HintText>
      )}
    </section>
  )
}

interface LookFrameProps {
  fileId: number
  isAudioDriven: boolean
}

function GeneratedLookFrame({ fileId, isAudioDriven }: LookFrameProps) {
  const message = useVideo(({ lookFrame }) => lookFrame.message)
  return (
    <>
      <div className="qv-video-look-frame qv-shape-container">
        <StudioMediaPlayer fileId={fileId} kind="image" label="Generated opening look frame" />
      </div>
      {message && <HintText role="status">{message}</HintText>}
      {isAudioDriven && (
        <HintText>
          This image guides the character animation; an exact opening frame is not guaranteed.
        </HintText>
      )}
    </>
  )
}

function LookFrameActions({ fileId, isAudioDriven }: LookFrameProps) {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const isChosen = useBriefState(
    ({ saved, dirty }) => !dirty && saved?.data.source_file_id === fileId,
  )
  const selectLabel = isAudioDriven ? 'Use this image for animation' : 'Use as opening frame'
  return (
    <>
      <Button
        tone="primary"
        icon={isChosen ? 'check' : undefined}
        disabled={busy || isChosen}
        onClick={() => void selectLookFrame(studio)}
      >
        {isChosen ? 'Selected & saved' : selectLabel}
      </Button>
      <ServiceDownload href={path`/api/files/${fileId}/download`}>
        Download still preview
      </ServiceDownload>
    </>
  )
}
