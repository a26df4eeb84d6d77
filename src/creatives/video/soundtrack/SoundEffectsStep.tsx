import { useEffect, useEffectEvent, useState } from 'react'
import {
  Button,
  CheckboxField,
  HintText,
  NumberField,
  PlainList,
  RangeField,
  Section,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { formatSecondsWithoutUnit } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeSoundtrackMix, useSoundtrackMix } from './mixes.ts'
import {
  getMaxSoundEffectStartTime,
  MAX_EFFECTS,
  getMovieLengthInSeconds,
  getAudioChoicesWithSelected,
  type AudioChoice,
} from './soundtrack.ts'
import type { TimedEffect } from './soundtrackMix.ts'

interface EffectsStepProps {
  render: VideoRender
  choices: readonly AudioChoice[]
  isLocked: boolean
  /** Called when the user moves the marker, which is where the next added effect starts. */
  onMarkerChange: (seconds: number) => void
  /** Adds a sound effect at the marker. */
  onAdd: (fileId: number) => void
}

/**
 * Lets the user add sound effects at certain times of the movie, and choose clips whose original
 * sound is kept.
 */
export function SoundEffectsStep({
  render,
  choices,
  isLocked,
  onMarkerChange,
  onAdd,
}: EffectsStepProps) {
  const studio = useVideoStudio()
  const { effects, suggestedEffectPrompt } = useSoundtrackMix(render.id, (mix) => ({
    effects: mix.effects,
    suggestedEffectPrompt: mix.suggestedEffectPrompt,
  }))
  const changeSoundEffects = (newEffects: readonly TimedEffect[]) =>
    changeSoundtrackMix(studio, render.id, { effects: newEffects })
  const [firstChoice] = choices
  return (
    <section className="qv-soundtrack-step">
      <h5>2 · Effects (optional)</h5>
      <HintText>
        Generated sound effects are paused. Choose an existing effect audio file or upload one
        below.
        {suggestedEffectPrompt && ` Suggested effect: ${suggestedEffectPrompt}`}
      </HintText>
      {render.file_id && (
        <SoundEffectTimeline
          render={render}
          fileId={render.file_id}
          onMarkerChange={onMarkerChange}
        />
      )}
      <PlainList className="qv-timed-effects">
        {effects.map((effect, index) => (
          <SoundEffectRow
            // Effects have no IDs, and two of them can be identical.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            number={index + 1}
            effect={effect}
            choices={choices}
            maxTime={getMaxSoundEffectStartTime(render)}
            onChange={(change) =>
              changeSoundEffects(
                effects.map((each, otherIndex) =>
                  otherIndex === index ? { ...each, ...change } : each,
                ),
              )
            }
            onRemove={() =>
              changeSoundEffects(effects.filter((_, otherIndex) => otherIndex !== index))
            }
          />
        ))}
      </PlainList>
      <Toolbar>
        <Button
          size="small"
          icon="add"
          disabled={isLocked || !firstChoice || effects.length >= MAX_EFFECTS}
          onClick={() => firstChoice && onAdd(firstChoice.id)}
        >
          Add timed effect
        </Button>
      </Toolbar>
      <OriginalClipSounds render={render} />
    </section>
  )
}

interface EffectRowProps {
  number: number
  effect: TimedEffect
  choices: readonly AudioChoice[]
  maxTime: number
  onChange: (change: Partial<TimedEffect>) => void
  onRemove: () => void
}

function SoundEffectRow(props: EffectRowProps) {
  const { number, effect, choices, maxTime, onChange, onRemove } = props
  return (
    <li>
      <SelectField
        label={`Effect ${number}`}
        value={effect.file_id}
        options={getAudioChoicesWithSelected(choices, effect.file_id).map(({ id, name }) => ({
          value: id,
          label: name,
        }))}
        onChange={(file_id) => onChange({ file_id })}
      />
      <NumberField
        label="At · seconds"
        aria-label={`Effect ${number} time in seconds`}
        valueIfEmpty={0}
        checksRangeOnBlur
        min={0}
        max={maxTime}
        step={0.1}
        value={effect.at}
        onChange={(at) => onChange({ at })}
      />
      <RangeField
        label="Level"
        aria-label={`Effect ${number} volume`}
        min={0}
        max={1}
        step={0.05}
        value={effect.volume}
        format={(level) => `${Math.round(level * 100)}%`}
        onChange={(volume) => onChange({ volume })}
      />
      <Button size="small" tone="quiet" aria-label={`Remove effect ${number}`} onClick={onRemove}>
        Remove
      </Button>
    </li>
  )
}

interface EffectTimelineProps {
  render: VideoRender
  fileId: number
  onMarkerChange: (seconds: number) => void
}

/** Plays the movie, so that the user can find the time at which a sound effect should start. */
function SoundEffectTimeline({ render, fileId, onMarkerChange }: EffectTimelineProps) {
  const [video, setVideo] = useState<HTMLVideoElement | null>(null)
  const [markerSeconds, setMarkerSeconds] = useState(0)
  const maxTime = getMaxSoundEffectStartTime(render)
  const moveMarker = (time: number) => {
    const newMarkerSeconds = Math.min(time, maxTime)
    setMarkerSeconds(newMarkerSeconds)
    onMarkerChange(newMarkerSeconds)
  }
  const moveMarkerToPlayback = useEffectEvent(() => video && moveMarker(video.currentTime))
  useEffect(() => {
    const handleTimeUpdate = () => void moveMarkerToPlayback()
    video?.addEventListener('timeupdate', handleTimeUpdate)
    return () => video?.removeEventListener('timeupdate', handleTimeUpdate)
  }, [video])
  const jumpToTime = (time: number) => {
    moveMarker(time)
    if (video) seekVideo(video, Math.min(time, maxTime))
  }
  return (
    <div className="qv-effect-timeline">
      <StudioMediaPlayer
        fileId={fileId}
        kind="video"
        label="Play movie to choose effect time"
        onPlayer={setVideo}
      />
      <div className="qv-effect-shots">
        {getRenderPlan(render)?.shots.map(({ index, start, seconds }) => (
          <button
            key={index}
            type="button"
            className="qv-shape-container"
            style={{ flexGrow: seconds }}
            title={`Shot ${index} starts at ${formatSecondsWithoutUnit(start)}s`}
            onClick={() => jumpToTime(start)}
          >
            Shot {index} · {formatSecondsWithoutUnit(start)}s
          </button>
        ))}
      </div>
      <RangeField
        label="Place effect at"
        aria-label="Sound effect time in video"
        min={0}
        max={maxTime}
        step={0.1}
        value={markerSeconds}
        format={(time) =>
          `${time.toFixed(1)}s of ${formatSecondsWithoutUnit(getMovieLengthInSeconds(render))}s`
        }
        onChange={jumpToTime}
      />
      <HintText>
        Play the movie above, move this marker to the moment you hear or see, then add an effect.
      </HintText>
    </div>
  )
}

const seekVideo = (video: HTMLVideoElement, seconds: number) => {
  video.currentTime = seconds
}

function OriginalClipSounds({ render }: { render: VideoRender }) {
  const studio = useVideoStudio()
  const includedShots = useSoundtrackMix(render.id, (mix) => mix.native_shots)
  const clips = render.production?.clip_files ?? []
  if (clips.length === 0) return null
  return (
    <Section title="Original clip sound · compare and include" mountOnOpen>
      <HintText>
        Play each source clip with its original sound, then choose which sounds to include.
      </HintText>
      <PlainList className="qv-clip-sounds">
        {clips.map(({ shot, file_id }) => (
          <li key={shot}>
            <CheckboxField
              label={`Include shot ${shot} sound`}
              value={includedShots.includes(shot)}
              onChange={(isIncluded) =>
                changeSoundtrackMix(studio, render.id, {
                  native_shots: isIncluded
                    ? [...includedShots, shot].toSorted((one, other) => one - other)
                    : includedShots.filter((each) => each !== shot),
                })
              }
            />
            <StudioMediaPlayer
              fileId={file_id}
              kind="video"
              label={`Original shot ${shot} with native sound`}
            />
          </li>
        ))}
      </PlainList>
    </Section>
  )
}
