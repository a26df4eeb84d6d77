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
import {
  changeSoundtrackMix,
  getSoundtrackMix,
  markSoundtrackMixSaved,
  useSoundtrackMix,
} from './mixes.ts'
import { MusicStep } from './MusicStep.tsx'
import {
  canSaveSoundtrackMix,
  hasPermanentMusic,
  isSoundtrackItemPending,
  buildTimedSoundEffect,
} from './soundtrack.ts'
import { SoundtrackList } from './SoundtrackList.tsx'
import { suggestSoundtrack } from './suggestSoundtrack.ts'
import { useActionWithStatus } from './useActionWithStatus.ts'
import { useSoundtrack } from './useSoundtrack.ts'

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
  const { action, statusMessage, runWithStatus } = useActionWithStatus()
  /** The time in the movie at which the next sound effect that the user adds will start. */
  const nextEffectSeconds = useRef(0)
  const canSave = useSoundtrackMix(render.id, (mix) => canSaveSoundtrackMix(mix, render))
  // A suggestion doesn't block the other buttons.
  const isChanging = action.running.some((name) => name !== 'suggest')
  const status = hasPendingItems ? statusMessage : hidePreparingMessage(statusMessage)

  const suggestAudio = () =>
    runWithStatus(
      'suggest',
      'Reviewing the saved video analysis for a soundtrack suggestion…',
      () => suggestSoundtrack(studio, videoId, render.id),
    )
  const createSoundtrackMix = () => {
    const mix = getSoundtrackMix(studio, render.id)
    const { music_file_id, music_volume, effects, native_shots } = mix
    const body = {
      kind: 'mix',
      render_id: render.id,
      music_file_id,
      music_volume,
      effects,
      native_shots,
    }
    runWithStatus('mix', 'Mixing saved footage and audio…', () =>
      soundtrack.requestAudio(body, () => markSoundtrackMixSaved(studio, render.id, mix)),
    )
  }
  const addSoundEffect = (fileId: number) => {
    const { effects } = getSoundtrackMix(studio, render.id)
    changeSoundtrackMix(studio, render.id, {
      effects: [...effects, buildTimedSoundEffect(fileId, nextEffectSeconds.current, render)],
    })
  }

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
        isBusy={isChanging}
        isGenerating={items.some((item) => item.kind === 'music' && isSoundtrackItemPending(item))}
        moreAudioFiles={files.hasMore ? files : null}
        runWithStatus={runWithStatus}
        onGenerate={soundtrack.requestAudio}
        onUploaded={() => void files.reload()}
      />
      <SoundEffectsStep
        render={render}
        choices={audioChoices}
        isBusy={isChanging}
        onMarkerChange={(at) => {
          nextEffectSeconds.current = at
        }}
        onAdd={addSoundEffect}
      />
      <Toolbar>
        <Button
          tone="primary"
          busy={action.isBusy('mix')}
          disabled={isChanging || !canSave}
          onClick={createSoundtrackMix}
        >
          Save soundtrack version
        </Button>
        <IconButton
          icon="refresh"
          label="Refresh"
          disabled={isChanging || soundtrack.isRefreshing}
          onClick={soundtrack.reload}
        />
        {!canSave && (
          <HintText as="span">First, choose music, a sound effect, or audio from a clip.</HintText>
        )}
      </Toolbar>
      <ActionError>{action.getError('mix')}</ActionError>
      {(status || hasPendingItems) && (
        <p className="qv-soundtrack-status" role="status">
          {hasPendingItems && <Spinner />}
          {status}
        </p>
      )}
      <SoundtrackList
        render={render}
        videoId={videoId}
        items={items}
        action={action}
        isBusy={isChanging}
        onAddEffect={addSoundEffect}
        runWithStatus={runWithStatus}
        onHidden={soundtrack.removeItem}
      />
    </>
  )
}

/**
 * The service responds to some requests with "Preparing audio…". This removes that message once the
 * audio is no longer being prepared.
 */
const hidePreparingMessage = (message: string): string =>
  message.startsWith('Preparing audio') ? '' : message
