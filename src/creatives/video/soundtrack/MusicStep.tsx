import {
  Button,
  SelectFilesButton,
  RangeField,
  ActionError,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { uploadFileForMovie } from '../shots/uploadFileForMovie.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeSoundtrackMix, useSoundtrackMix } from './mixes.ts'
import { MusicGenerator, type MusicGeneratorProps } from './MusicGenerator.tsx'
import { getAudioChoicesWithSelected, type AudioChoice } from './soundtrack.ts'
import type { SoundtrackMix } from './soundtrackMix.ts'

interface MusicStepProps extends MusicGeneratorProps {
  choices: readonly AudioChoice[]
  /** Loads more of the user's audio files. Null if there are no more. */
  moreAudioFiles: { showMore: () => void; loadingMore: boolean } | null
  /** Called when the user has uploaded an audio file, so that the list of files can be reloaded. */
  onUploaded: () => void
}

const MB = 1024 ** 2

/** Lets the user generate, select or upload the background music of a movie. */
export function MusicStep({
  render,
  models,
  choices,
  action,
  isGenerating,
  moreAudioFiles,
  onGenerate,
  onUploaded,
}: MusicStepProps) {
  const studio = useVideoStudio()
  const { musicFileId, volume } = useSoundtrackMix(render.id, (mix) => ({
    musicFileId: mix.music_file_id,
    volume: mix.music_volume,
  }))
  const changeMusicSettings = (update: Partial<SoundtrackMix>) =>
    changeSoundtrackMix(studio, render.id, update)
  const uploadMusic = (file: File) =>
    action.run({
      name: 'upload',
      statusText: 'Uploading audio…',
      work: async () => {
        const { id } = await uploadFileForMovie(studio, file, {
          kinds: ['audio'],
          threadId: render.preview.thread_id,
          maxEachBytes: 16 * MB,
          limitMessage: 'Audio must be 16 MB or smaller.',
        })
        changeMusicSettings({ music_file_id: id })
        onUploaded()
        return 'Audio uploaded. Listen, then choose Save soundtrack version.'
      },
    })
  return (
    <section className="qv-soundtrack-step">
      <h5>1 · Choose music</h5>
      <MusicGenerator
        render={render}
        models={models}
        action={action}
        isGenerating={isGenerating}
        onGenerate={onGenerate}
      />
      <SelectField<number | null>
        label="Or choose audio from My Files"
        value={musicFileId}
        options={[
          { value: null, label: 'No music' },
          ...getAudioChoicesWithSelected(choices, musicFileId).map(({ id, name }) => ({
            value: id,
            label: name,
          })),
        ]}
        disabled={action.isLocked}
        onChange={(music_file_id) => changeMusicSettings({ music_file_id })}
      />
      <Toolbar>
        {moreAudioFiles && (
          <Button
            size="small"
            busy={moreAudioFiles.loadingMore}
            disabled={action.isLocked}
            onClick={moreAudioFiles.showMore}
          >
            More audio files
          </Button>
        )}
        <SelectFilesButton
          size="small"
          accept="audio/mpeg,audio/wav,audio/x-wav,audio/mp4,audio/x-m4a,.m4a"
          busy={action.isBusy('upload')}
          disabled={action.isLocked}
          onFiles={([file]) => file && uploadMusic(file)}
        >
          Upload MP3, WAV or M4A
        </SelectFilesButton>
      </Toolbar>
      <ActionError>{action.getError('upload')}</ActionError>
      {musicFileId !== null && (
        <>
          <StudioMediaPlayer fileId={musicFileId} kind="audio" label="Selected music" />
          <RangeField
            label="Music level"
            min={0}
            max={0.6}
            step={0.02}
            value={volume}
            format={(level) => `${Math.round(level * 100)}% · automatically lower during speech`}
            onChange={(music_volume) => changeMusicSettings({ music_volume })}
          />
        </>
      )}
    </section>
  )
}
