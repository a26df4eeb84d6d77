import {
  flag,
  id,
  list,
  maybe,
  number,
  oneOf,
  record,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

const readPlanShot = record({
  /** Its number, as people read it. */
  index: id,
  /** In seconds of the movie. */
  start: number,
  seconds: number,
  /** How its picture comes about; whatever else is said is a title card. */
  kind: oneOf('title', 'generated', 'reuse', 'image'),
  prompt: text,
  caption: text,
  voiceover: text,
  font_style: maybe(textId),
  text_color: maybe(textId),
  voice_persona: maybe(textId),
  /** The picture or clip that stands there. */
  asset_file_id: maybe(id),
  reference_file_id: maybe(id),
  source_file_id: maybe(id),
  speaker_visible: flag,
  continue_previous: flag,
  /** The planning scene that it comes from, counting from 1. */
  scene_index: maybe(id),
  native_seconds: maybe(number),
})

export type PlanShot = Read<typeof readPlanShot>

const readClip = record({
  shot: id,
  file_id: id,
  /** The same with the approved audio. */
  synced_file_id: maybe(id),
  seconds: maybe(number),
  /** Before it was cut to its shot. */
  native_seconds: maybe(number),
  audio_reference: flag,
})

/** The source footage of one shot. */
export type RenderClip = Read<typeof readClip>

const readPlanSettings = record({
  lip_sync: flag,
  lip_sync_tier: oneOf('basic', 'advanced'),
  output_size: oneOf('720p', 'web'),
  source_role: oneOf('first_frame', 'subject'),
  narration: oneOf('voice', 'captions'),
  native_audio: flag,
  website: text,
  logo_file_id: maybe(id),
  music_file_id: maybe(id),
  music_prompt: text,
})

const readPlan = record({
  shots: list(readPlanShot),
  seconds: number,
  /** An approved recording drives the pictures. */
  audio_reference: flag,
  /** The test of 8 seconds. */
  sample: flag,
  lip_sync_redo: flag,
  settings: readPlanSettings,
  source_file_id: maybe(id),
  /** One shot alone, made anew: the movie that it comes from. */
  clip_review: maybe(record({ shot: id, source_render_id: id })),
  /** The movie whose timeline was changed. */
  timeline_source: maybe(record({ render_id: id, revision: number })),
  warnings: list(text),
  reference_files: maybe(list(record({ id, name: text }))),
})

export type RenderPlan = Read<typeof readPlan>

const readProductionResult = record({
  clip_files: list(readClip),
  scene_files: list(record({ scene: id, seconds: number, file_id: id })),
  review: maybe(
    record({
      visual: text,
      motion_and_timing: text,
      audio: text,
      application: text,
      limitations: text,
      revision_check: maybe(record({ explanation: text })),
      identity_check: maybe(record({ status: text, explanation: text })),
    }),
  ),
  review_limit: text,
  revision_review_status: text,
  warnings: list(text),
  failure: maybe(record({ effect_uncertain: flag, provider_status: text })),
  /** Above 0 while nobody knows how a request to the provider has ended. */
  credits_pending: number,
  audio_reference: flag,
  mix_master_relative_path: text,
})

export type RenderResult = Read<typeof readProductionResult>

const readProgress = record({
  stage: text,
  shot: number,
  shot_count: number,
  updated_at: maybe(text),
  clip_files: list(readClip),
})

export type RenderProgress = Read<typeof readProgress>

/** One version of a video, from its plan to its movie. */
export const readRender = record({
  id,
  /** The saved brief that it was planned from. */
  revision: number,
  status: text,
  file_id: maybe(id),
  message: text,
  delivered_seconds: maybe(number),
  lip_sync_redo_reason: text,
  preview: record({
    production_plan: maybe(readPlan),
    aspect_ratio: text,
    seconds: number,
    reference_notice: text,
    prompt: text,
    thread_id: maybe(id),
  }),
  production: maybe(readProductionResult),
  progress: maybe(readProgress),
})

export type VideoRender = Read<typeof readRender>

/** Null where an answer has no list: what is known to run mustn't be taken for missing. */
export const readRenders = record({ renders: maybe(list(readRender)) })

/** Those that came unchanged keep their object, so that only news is drawn. */
export function keepSame(
  known: readonly VideoRender[],
  newer: readonly VideoRender[],
): readonly VideoRender[] {
  const kept = newer.map((render) => {
    const before = known.find(({ id: one }) => one === render.id)
    return before && sameJsonContent(before, render) ? before : render
  })
  const isSame = kept.length === known.length && kept.every((one, index) => one === known[index])
  return isSame ? known : kept
}

const STATUS_LABELS = {
  awaiting_confirmation: 'Ready to render',
  queued: 'Queued',
  rendering: 'Rendering',
  attention: 'Needs attention',
  completed: 'Ready for review',
  clip_ready: 'Clip ready for review',
  clip_needs_review: 'Edited clip needs your review',
  partial: 'Partial video',
  failed: 'Did not complete',
  cancelled: 'Cancelled',
  expired: 'Preview expired',
  unavailable: 'File unavailable',
} as const

const RENDER_STATUS_LABELS: Readonly<Record<string, string>> = STATUS_LABELS

export const statusLabel = ({ status }: Pick<VideoRender, 'status'>): string =>
  Object.hasOwn(RENDER_STATUS_LABELS, status)
    ? (RENDER_STATUS_LABELS[status] ?? '')
    : 'Checking status'

const ENDED = ['failed', 'partial', 'completed', 'cancelled', 'expired', 'unavailable']
const WORKING = ['queued', 'rendering', 'attention']

export const hasEnded = ({ status }: VideoRender): boolean => ENDED.includes(status)

/** Nothing new may begin: it still runs, or nobody knows what the provider has made of it. */
export const isInFlight = ({ status, production }: VideoRender): boolean =>
  WORKING.includes(status) || (production?.credits_pending ?? 0) !== 0

export const isClipReview = ({ status }: VideoRender): boolean =>
  status === 'clip_ready' || status === 'clip_needs_review'

/** Nobody wanted it to be made: all that is left of it is its message. */
export const isDropped = ({ status, file_id, production }: VideoRender): boolean =>
  (status === 'cancelled' || status === 'expired') &&
  file_id === null &&
  !production?.clip_files.length

export const planOf = ({ preview }: VideoRender): RenderPlan | null => preview.production_plan

export function renderModeLabel(render: VideoRender): string {
  const plan = planOf(render)
  if (plan?.audio_reference) return 'Audio-reference animation'
  if (!plan?.settings.lip_sync) return ''
  return plan.settings.lip_sync_tier === 'advanced' ? 'Advanced lip sync' : 'Basic lip sync'
}

const FALLBACK = 'used the supplied character image as this shot’s first frame'

/** Some of its shots restarted on the character's picture: their footage isn't used again. */
export const usedCharacterImageFallback = ({ production }: VideoRender): boolean =>
  production?.warnings.some((warning) => warning.includes(FALLBACK)) ?? false

/** The lips alone have failed: the footage is there. */
export const hasFailedLipSync = ({ production }: VideoRender): boolean =>
  production?.failure?.provider_status.startsWith('lip_sync_') ?? false

/** The source footage of a shot; what is still being made is there shot by shot. */
export const clipOf = (
  { production, progress }: VideoRender,
  shot: number | null | undefined,
): RenderClip | undefined =>
  [...(production?.clip_files ?? []), ...(progress?.clip_files ?? [])].find(
    (clip) => clip.shot === shot,
  )

/** The shot of this number, else the first. */
export function shotOf(render: VideoRender, index: number | null): PlanShot | undefined {
  const shots = planOf(render)?.shots ?? []
  return shots.find((shot) => shot.index === index) ?? shots[0]
}

/** A moment of the movie that shows this shot. */
export const frameOf = ({ start, seconds }: Pick<PlanShot, 'start' | 'seconds'>): number =>
  start + Math.min(0.5, seconds / 2)

/** A number of seconds as it is written: "4", "4.25". */
export const writeSeconds = (seconds: number): string => String(Math.round(seconds * 100) / 100)

/** "4–8s": from when to when a shot is seen. */
export const spanOf = (shot: Pick<PlanShot, 'start' | 'seconds'>): string =>
  `${writeSeconds(shot.start)}–${writeSeconds(shot.start + shot.seconds)}s`

/** The movie that a render in the making comes from. */
const sourceIdOf = (render: VideoRender): number | undefined => {
  const plan = planOf(render)
  return plan?.clip_review?.source_render_id ?? plan?.timeline_source?.render_id
}

/** The finished movie whose storyboard is seen beside this render. */
export function completedVersion(
  shown: VideoRender | null,
  renders: readonly VideoRender[],
): VideoRender | null {
  if (shown?.status === 'completed') return shown
  const source = shown && sourceIdOf(shown)
  const found = source
    ? renders.find((render) => render.id === source)
    : renders.find(({ status }) => status === 'completed')
  return found?.status === 'completed' ? found : null
}
