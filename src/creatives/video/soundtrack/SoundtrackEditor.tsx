import { useRef, useState } from 'react'
import { useActionRunner, useLoad, usePagedList, usePoll } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  IconButton,
  Notice,
  ActionError,
  Spinner,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { getAssetKind, loadVideoAssets, getAssetName } from '../home/assets.ts'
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
  getSoundtrackAudioChoices,
  canSaveSoundtrackMix,
  hasPermanentMusic,
  isSoundtrackItemPending,
  loadSoundtrack,
  buildTimedSoundEffect,
} from './soundtrack.ts'
import { SoundtrackList } from './SoundtrackList.tsx'
import { suggestSoundtrack } from './suggestSoundtrack.ts'

/**
 * Runs `work` as the action `name`. Shows `statusText` while it is running, and then the message
 * that `work` returns. Error messages mention `record`, which defaults to the soundtrack of the
 * video.
 */
export type RunWithStatus = (
  name: string,
  statusText: string,
  work: () => Promise<string>,
  record?: string,
) => void

interface SoundtrackEditorProps {
  render: VideoRender
  videoId: number
  isOpen: boolean
}

const POLL_MS = 4000

/** Lists the soundtracks of a video, and mixes new ones from music and sound effects. */
export function SoundtrackEditor({ render, videoId, isOpen }: SoundtrackEditorProps) {
  const studio = useVideoStudio()
  const soundtrack = useLoad(
    ['video soundtrack', videoId],
    (signal) => loadSoundtrack(studio, videoId, signal),
    { enabled: isOpen },
  )
  const files = usePagedList(
    ['video audio files'],
    async (page, signal) => {
      const { items, hasMore } = await loadVideoAssets(page, 'files', signal)
      return { items: items.filter((file) => getAssetKind(file) === 'audio'), hasMore }
    },
    { enabled: isOpen },
  )
  const action = useActionRunner()
  const [statusMessage, setStatusMessage] = useState('')
  /** The time in the movie at which the next sound effect that the user adds will start. */
  const nextEffectSeconds = useRef(0)
  const items = soundtrack.data?.items ?? []
  const hasPendingItems = items.some(isSoundtrackItemPending)
  usePoll(() => soundtrack.refresh(() => true), {
    everyMs: POLL_MS,
    enabled: isOpen && hasPendingItems,
  })
  const audioChoices = getSoundtrackAudioChoices(
    files.items.map((file) => ({ id: file.id, name: getAssetName(file) })),
    items,
  )
  const canSave = useSoundtrackMix(render.id, (mix) => canSaveSoundtrackMix(mix, render))

  /**
   * Shows a message during an action and its result afterwards. Errors are shown next to the
   * action's button.
   */
  const runWithStatus: RunWithStatus = (name, statusText, work, record) =>
    void action.run(
      name,
      record ?? `Soundtrack for “${studio.brief.store.getState().draft?.title ?? 'this video'}”`,
      async () => {
        setStatusMessage(statusText)
        let result = ''
        try {
          result = await work()
        } finally {
          setStatusMessage(result)
        }
      },
    )
  const requestSoundtrack = async (body: object, onRequested: () => void) => {
    const message = await studio.paidRequests.add({
      path: path`videos/${videoId}/soundtrack`,
      takesLong: true,
      body,
      // Include the latest finished item. Once a new one has finished, requesting the same settings
      // again counts as a new request instead of a retry.
      about: [body, items.find((item) => !isSoundtrackItemPending(item))?.id],
      read: (answer) => toTextOrEmpty(toObjectOrEmpty(answer)['message']),
    })
    onRequested()
    await soundtrack.reload()
    return message
  }
  const createSoundtrackMix = () => {
    const mix = getSoundtrackMix(studio, render.id)
    const { music_file_id, music_volume, effects, native_shots } = mix
    const body = { render_id: render.id, music_file_id, music_volume, effects, native_shots }
    runWithStatus('mix', 'Mixing saved footage and audio…', () =>
      requestSoundtrack({ kind: 'mix', ...body }, () =>
        markSoundtrackMixSaved(studio, render.id, mix),
      ),
    )
  }
  const addSoundEffect = (fileId: number) => {
    const { effects } = getSoundtrackMix(studio, render.id)
    changeSoundtrackMix(studio, render.id, {
      effects: [...effects, buildTimedSoundEffect(fileId, nextEffectSeconds.current, render)],
    })
  }
  const isBusy = action.running.some((name) => name !== 'suggest')
  // Hide the message "Preparing audio…" once the audio is no longer being prepared.
  const status =
    !hasPendingItems && statusMessage.startsWith('Preparing audio') ? '' : statusMessage

  return (
    <>
      <HintText>
        This version’s audio can be refined here. Set music, effects and original clip sound in the
        Brief for the first render. Soundtrack changes create another version of the finished movie.
      </HintText>
      <Toolbar>
        <Button
          size="small"
          icon="sparkles"
          busy={action.isBusy('suggest')}
          onClick={() =>
            runWithStatus(
              'suggest',
              'Reviewing the saved video analysis for a soundtrack suggestion…',
              () => suggestSoundtrack(studio, videoId, render.id),
            )
          }
        >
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
      {(soundtrack.error ?? files.error) && (
        <Notice
          tone="error"
          onRetry={() => void Promise.all([soundtrack.reload(), files.reload()])}
        >
          {soundtrack.error ?? files.error}
        </Notice>
      )}
      <MusicStep
        render={render}
        models={soundtrack.data?.music_models ?? null}
        choices={audioChoices}
        action={action}
        isBusy={isBusy}
        isGenerating={items.some((item) => item.kind === 'music' && isSoundtrackItemPending(item))}
        moreAudioFiles={files.hasMore ? files : null}
        runWithStatus={runWithStatus}
        onGenerate={requestSoundtrack}
        onUploaded={() => void files.reload()}
      />
      <SoundEffectsStep
        render={render}
        choices={audioChoices}
        isBusy={isBusy}
        onMarkerChange={(at) => {
          nextEffectSeconds.current = at
        }}
        onAdd={addSoundEffect}
      />
      <Toolbar>
        <Button
          tone="primary"
          busy={action.isBusy('mix')}
          disabled={isBusy || !canSave}
          onClick={createSoundtrackMix}
        >
          Save soundtrack version
        </Button>
        <IconButton
          icon="refresh"
          label="Refresh"
          disabled={isBusy || soundtrack.refreshing}
          onClick={() => void Promise.all([soundtrack.reload(), files.reload()])}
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
        isBusy={isBusy}
        onAddEffect={addSoundEffect}
        runWithStatus={runWithStatus}
        onHidden={(item) =>
          soundtrack.change((current) => ({
            ...current,
            items: current.items.filter(({ id }) => id !== item),
          }))
        }
      />
    </>
  )
}
