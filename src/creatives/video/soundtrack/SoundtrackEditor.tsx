import { useRef } from 'react'
import {
  Button,
  HintText,
  IconButton,
  Notice,
  ActionError,
  Spinner,
  Toolbar,
} from '../../../kit/ui/index.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { SoundEffectsStep } from './SoundEffectsStep.tsx'
import { addSoundEffect, useSoundtrackMix } from './mixes.ts'
import { MusicStep } from './MusicStep.tsx'
import { canSaveSoundtrackMix, hasPermanentMusic, isSoundtrackItemPending } from './soundtrack.ts'
import { SoundtrackList } from './SoundtrackList.tsx'
import { suggestSoundtrack } from './suggestSoundtrack.ts'
import { useSoundtrack } from './useSoundtrack.ts'
import { useSoundtrackAction, type SoundtrackAction } from './useSoundtrackAction.ts'

interface SoundtrackEditorProps {
  render: VideoRender
  videoId: number
  isOpen: boolean
}

/** Lists the soundtracks of a video, and mixes new ones from music and sound effects. */
export function SoundtrackEditor({ render, videoId, isOpen }: SoundtrackEditorProps) {
  const studio = useVideoStudio()
  const soundtrack = useSoundtrack(videoId, isOpen)
  const { items, hasPendingItems, audioChoices, files } = soundtrack
  const action = useSoundtrackAction()

  // The time in the movie at which the next added sound effect starts. The user sets it in
  // `SoundEffectsStep`, but can also add effects in `SoundtrackList`. Only click handlers need it, so
  // it is a ref.
  const markerSeconds = useRef(0)
  const addEffectAtMarker = (fileId: number) =>
    addSoundEffect(studio, render, { fileId, startSeconds: markerSeconds.current })

  const suggestAudio = () =>
    action.run({
      name: 'suggest',
      statusText: 'Reviewing the saved video analysis for a soundtrack suggestion…',
      work: () => suggestSoundtrack(studio, videoId, render.id),
    })

  return (
    <>
      <HintText>
        This version’s audio can be refined here. Set music, effects and original clip sound in the
        Brief for the first render. Soundtrack changes create another version of the finished movie.
      </HintText>
      <Toolbar>
        <Button size="small" icon="sparkles" busy={action.isBusy('suggest')} onClick={suggestAudio}>
          Suggest audio from this video
        </Button>
      </Toolbar>
      <ActionError>{action.getError('suggest')}</ActionError>
      {hasPermanentMusic(render) && (
        <Notice>
          This older movie already has music baked into its audio. A new track would layer over it.
          To replace the music, first make a new movie version with the old music deselected.
        </Notice>
      )}
      {soundtrack.error && (
        <Notice tone="error" onRetry={soundtrack.reload}>
          {soundtrack.error}
        </Notice>
      )}
      <MusicStep
        render={render}
        models={soundtrack.musicModels}
        choices={audioChoices}
        action={action}
        isGenerating={items.some((item) => item.kind === 'music' && isSoundtrackItemPending(item))}
        moreAudioFiles={files.hasMore ? files : null}
        onGenerate={soundtrack.requestAudio}
        onUploaded={() => void files.reload()}
      />
      <SoundEffectsStep
        render={render}
        choices={audioChoices}
        isLocked={action.isLocked}
        onMarkerChange={(seconds) => {
          markerSeconds.current = seconds
        }}
        onAdd={addEffectAtMarker}
      />
      <SaveSoundtrackBar render={render} soundtrack={soundtrack} action={action} />
      <SoundtrackStatus message={action.statusMessage} hasPendingItems={hasPendingItems} />
      <SoundtrackList
        render={render}
        videoId={videoId}
        items={items}
        action={action}
        onAddEffect={addEffectAtMarker}
        onRemoved={soundtrack.removeItem}
      />
    </>
  )
}

interface SaveSoundtrackBarProps {
  render: VideoRender
  soundtrack: ReturnType<typeof useSoundtrack>
  action: SoundtrackAction
}

function SaveSoundtrackBar({ render, soundtrack, action }: SaveSoundtrackBarProps) {
  const canSave = useSoundtrackMix(render.id, (mix) => canSaveSoundtrackMix(mix, render))
  const saveSoundtrackVersion = () =>
    action.run({
      name: 'mix',
      statusText: 'Mixing saved footage and audio…',
      work: () => soundtrack.requestMix(render.id),
    })
  return (
    <>
      <Toolbar>
        <Button
          tone="primary"
          busy={action.isBusy('mix')}
          disabled={action.isLocked || !canSave}
          onClick={saveSoundtrackVersion}
        >
          Save soundtrack version
        </Button>
        <IconButton
          icon="refresh"
          label="Refresh"
          disabled={action.isLocked || soundtrack.isRefreshing}
          onClick={soundtrack.reload}
        />
        {!canSave && (
          <HintText as="span">First, choose music, a sound effect, or audio from a clip.</HintText>
        )}
      </Toolbar>
      <ActionError>{action.getError('mix')}</ActionError>
    </>
  )
}

/** Shows the status of the latest action, and whether audio is still being generated. */
function SoundtrackStatus(props: { message: string; hasPendingItems: boolean }) {
  const { message, hasPendingItems } = props
  // The service responds to some requests with "Preparing audio…". This message is outdated as soon
  // as the audio is ready.
  const isOutdated = message.startsWith('Preparing audio') && !hasPendingItems
  const currentMessage = isOutdated ? '' : message
  if (!currentMessage && !hasPendingItems) return null
  return (
    <p className="qv-soundtrack-status" role="status">
      {hasPendingItems && <Spinner />}
      {currentMessage}
    </p>
  )
}
