/*
 * Provides the input fields of the video brief, together with the helpers that name its
 * orientation and resolution. Each field shows a value from the brief and sends edits to
 * studio.changeDraft, and it is disabled while openingVideoId is set. The way an edit is written
 * depends on the value: top-level fields pass a partial object, settings nested in production are
 * merged with mergeProductionSettings, and the video model goes through applyUserChoice.
 */
import type { ReactNode } from 'react'
import {
  NumberField,
  SelectField,
  TextAreaField,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { getAspectRatios, getMaxVideoSeconds, getVideoModels } from '../options.ts'
import { applyUserChoice, mergeProductionSettings } from '../editProject.ts'
import type { VideoProduction, VideoProject } from '../project.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'

// The fields of the video brief, which both workflows use. Each field subscribes only to its own
// value.

export const useIsBriefReadOnly = () => useVideo((state) => state.openingVideoId !== null)

/**
 * Renders a text that is derived from the video brief. It is a separate component, so that typing
 * doesn't re-render the components around it.
 */
export const BriefSummary = ({ getText }: { getText: (project: VideoProject) => string }) =>
  useBrief(getText)

export function VideoTitleField() {
  const studio = useVideoStudio()
  // The hooks inside the props run on every render, so their order is stable. They must not be
  // moved into a condition or a callback.
  return (
    <TextField
      label="Video title"
      assistantFieldName="video_title"
      maxLength={190}
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ title }) => title)}
      onChange={(title) => studio.changeDraft({ title })}
    />
  )
}

/**
 * The series is nested in production, so the edit needs a function that merges it into the current
 * project. Passing { series } directly to changeDraft would address a top-level field instead.
 */
export function VideoSeriesField({ label }: { label: string }) {
  const studio = useVideoStudio()
  return (
    <TextField
      label={label}
      maxLength={100}
      placeholder="e.g. Welcome screens"
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ production }) => production.series)}
      onChange={(series) =>
        studio.changeDraft((project) => mergeProductionSettings(project, { series }))
      }
    />
  )
}

interface DirectionFieldProps {
  label: string
  beside?: ReactNode
  rows: number
  placeholder: string
}

export function CreativeDirectionField(props: DirectionFieldProps) {
  const studio = useVideoStudio()
  // The props are spread first, so the fixed props after them win. The accessible name therefore
  // stays "Creative direction", whatever label is passed in.
  return (
    <TextAreaField
      {...props}
      aria-label="Creative direction"
      assistantFieldName="video_brief"
      maxLength={4000}
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ brief }) => brief)}
      onChange={(brief) => studio.changeDraft({ brief })}
    />
  )
}

/** Length of a video, in seconds, if the user leaves the field empty. */
const DEFAULT_SECONDS = 8

interface LengthFieldProps {
  label: string
  /** The maximum length of the video, in seconds. */
  maxSeconds: number
  help?: string
}

/**
 * The field accepts 4 seconds up to maxSeconds, and an empty field counts as 8. maxSeconds has to
 * be at least 8 for that default to lie within the range.
 */
export function VideoLengthField({ maxSeconds, ...labelAndHelp }: LengthFieldProps) {
  const studio = useVideoStudio()
  return (
    <NumberField
      {...labelAndHelp}
      aria-label="Requested seconds"
      assistantFieldName="video_duration"
      valueIfEmpty={DEFAULT_SECONDS}
      min={4}
      max={maxSeconds}
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ duration }) => duration)}
      onChange={(duration) => studio.changeDraft({ duration })}
    />
  )
}

/**
 * VideoLengthField doesn't read this limit itself; it relies on the maxSeconds that it is given.
 */
export const useMaxVideoSeconds = () => useVideo(({ options }) => getMaxVideoSeconds(options))

export function getOrientationName(ratio: string): string {
  // The parts are compared as numbers, because as strings "9" would be greater than "16". "16:9"
  // becomes 16 and 9, which is "Landscape"; "9:16" is "Portrait" and "1:1" is "Square". A missing
  // part counts as 1, but a part that isn't a number becomes NaN, fails both comparisons and ends
  // up as "Portrait".
  const [width = 1, height = 1] = ratio.split(':').map(Number)
  if (width === height) return 'Square'
  return width > height ? 'Landscape' : 'Portrait'
}

/**
 * Any size other than "web" is named 720p, so a new output size needs its own case here.
 */
export const getResolutionName = ({ output_size }: Pick<VideoProduction, 'output_size'>) =>
  output_size === 'web' ? '480p' : '720p'

const SIMPLE_RATIO_OPTIONS = ['16:9', '9:16'].map((value) => ({
  value,
  label: getOrientationName(value),
}))

/**
 * The simple form offers two fixed shapes and doesn't depend on the service's options. The full
 * form lists the ratios from those options with labels such as "Landscape · 16:9". In both forms,
 * the brief stores only the plain ratio.
 */
export function AspectRatioField({ isSimple = false }) {
  const studio = useVideoStudio()
  const aspectRatios = useVideo(({ options }) => getAspectRatios(options))
  const ratioOptions = aspectRatios.map((value) => ({
    value,
    label: `${getOrientationName(value)} · ${value}`,
  }))
  return (
    <SelectField
      label={isSimple ? 'Shape' : 'Format'}
      aria-label="Video format"
      assistantFieldName="video_format"
      disabled={useIsBriefReadOnly()}
      options={isSimple ? SIMPLE_RATIO_OPTIONS : ratioOptions}
      value={useBrief(({ aspect_ratio }) => aspect_ratio)}
      onChange={(aspect_ratio) => studio.changeDraft({ aspect_ratio })}
    />
  )
}

type OutputSize = VideoProduction['output_size']

const DOWNLOAD_SIZES: readonly SelectOption<OutputSize>[] = [
  { value: 'web', label: 'Small website video · 480p' },
  { value: '720p', label: 'Standard video · 720p' },
]

/**
 * Uses the same values as DOWNLOAD_SIZES with different labels, so a stored size stays valid
 * whichever list is shown.
 */
const GENERATION_SIZES: readonly SelectOption<OutputSize>[] = [
  { value: 'web', label: '480p · draft / website' },
  { value: '720p', label: '720p · higher quality' },
]

/**
 * A select field for the video's resolution. Video models that generate the footage from a
 * recording use this size for it. For all other models, it only applies to the download.
 */
export function ResolutionField({
  isGenerationSize = false,
  help,
}: {
  /**
   * Changes only the label and the option texts. Both variants edit the same output_size, and the
   * caller has to decide which one fits the video.
   */
  isGenerationSize?: boolean
  help?: string
}) {
  const studio = useVideoStudio()
  return (
    <SelectField
      label={isGenerationSize ? 'Generation size' : 'Download size'}
      help={help}
      disabled={useIsBriefReadOnly()}
      options={isGenerationSize ? GENERATION_SIZES : DOWNLOAD_SIZES}
      value={useBrief(({ production }) => production.output_size)}
      onChange={(output_size) =>
        studio.changeDraft((project) => mergeProductionSettings(project, { output_size }))
      }
    />
  )
}

export function VideoModelField({ isSimple = false, help }: { isSimple?: boolean; help?: string }) {
  const studio = useVideoStudio()
  // The selected model stays in the list even if it is unavailable, because the field would
  // otherwise have no option for its value. For example, if A is available and B isn't, the full
  // form lists B only while B is selected, whereas the simple form lists both.
  const selectedModel = useBrief(({ production }) => production.video_model)
  const models = useVideo(({ options }) => getVideoModels(options))
  // For a simple video, models that the account can't use are listed, too, but disabled.
  const modelOptions = models
    .filter(({ id, available }) => isSimple || available || id === selectedModel)
    .map(({ id, label, available }) => ({
      value: id,
      label: available ? label : `${label} · unavailable${isSimple ? ' for this account' : ''}`,
      disabled: !available,
    }))
  return (
    <SelectField
      label="Video model"
      help={help}
      disabled={useIsBriefReadOnly()}
      options={modelOptions}
      value={selectedModel}
      onChange={(video_model) =>
        studio.changeDraft((project) => applyUserChoice(project, { video_model }))
      }
    />
  )
}
