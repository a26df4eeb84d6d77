/*
 * Simulates narration takes and soundtracks for stored videos, keeping both in world tables and
 * putting the finished sound or movie into the shared file store. A speech request holds its
 * answer until a timed job has run, whereas a soundtrack request answers at once and lets a job
 * finish the row that clients read later. The videos feature supplies the brief, the revision
 * check and the table of renders, to which a finished mix adds a new entry. Other server code can
 * also add an already approved take directly through the returned object.
 */
import { createFakeSpeechWav } from '../../company/speech.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import type { StoredItem } from './items.ts'
import videos from './videos.ts'

interface Take {
  id: number
  workspace_id: number
  status: 'preview' | 'approved'
  file_id: number
  seconds: number
  suggested_seconds: number
  message: string
}

interface SoundtrackItem {
  id: number
  workspace_id: number
  kind: 'music' | 'sfx' | 'mix'
  status: 'queued' | 'running' | 'ready' | 'failed'
  model: string | null
  message: string
  file_id: number | null
}

interface SpeechOrder {
  workspace_id: number
  expected_revision: number
  thread_id: number
  file_id: number | null
  persona: string
}

interface SoundtrackOrder {
  kind: 'music' | 'mix'
  model: string
  prompt: string
  duration_seconds: number
  render_id: number
}

const TAKE_MS = 1000
const MUSIC_MS = 4000
/**
 * Converts a word count into a speaking time: 23 words last 23 / 2.3 = 10 seconds.
 */
const WORDS_PER_SECOND = 2.3
const UNMIXED = 'The local service can’t mix sound, so the new version is silent, too.'

/** Endpoints for the narration and music of videos. */
export default function videoAudio(world: World) {
  const { getVideo, getBrief, renders, createVideoFile } = world.use(videos)
  const storedFiles = world.use(files)
  const takes = world.table<Take>({ item: 'recording' })
  const items = world.table<SoundtrackItem>({
    item: 'soundtrack',
    // Puts the highest id first, so the list endpoint returns the latest request at the top.
    sort: (one, other) => other.id - one.id,
  })
  // Both tables are filtered by workspace_id internally, but the answers built with this helper
  // leave it out.
  const removeWorkspaceId = ({ workspace_id: _, ...rest }: Take | SoundtrackItem) => rest
  // The name serves as the file name and as the title, and callers get only the id of the stored
  // file.
  const generateAndStoreFakeSpeech = (name: string, text: string, voice: string) =>
    storedFiles.add({
      content: new File([createFakeSpeechWav(text, voice)], `${name}.wav`, { type: 'audio/wav' }),
      title: name,
      origin: 'outputs',
    }).id

  world.on('POST /api/creatives/videos/speech', async ({ json }) => {
    const order = json<SpeechOrder>()
    // Passing the expected revision makes the lookup go through getAtRevision, so the script used
    // below belongs to the revision that the client asked for.
    const item = getVideo(order.workspace_id, order.expected_revision)
    const { script } = getBrief(item)
    // A script is needed only when there is no uploaded file, because an upload replaces the
    // generated speech.
    if (!order.file_id && !script.trim()) throw refuse(422, 'Enter the text first.')
    const recording = order.file_id ? storedFiles.get(order.file_id) : null
    if (recording && !recording.content.type.startsWith('audio/'))
      throw refuse(422, 'This file isn’t a recording.')
    // All checks come before this wait, so a refused order fails at once. The request stays open
    // until the job calls done.
    await new Promise<void>((done) => void world.job(TAKE_MS, done))
    // An uploaded recording counts as 6 seconds whatever it contains; only generated speech is
    // estimated from its words.
    const seconds = recording ? 6 : estimateSpeechSeconds(script)
    // The suggested video length leaves two seconds of room and stays between 4 and 60. A
    // 10-second narration suggests 12, an uploaded recording 6 + 2 = 8, and a single word (0.4
    // seconds) gives 3, which is raised to 4.
    return removeWorkspaceId(
      takes.add({
        workspace_id: item.id,
        status: 'preview',
        file_id:
          recording?.id ??
          generateAndStoreFakeSpeech(`${item.name}, narration`, script, order.persona ?? ''),
        seconds,
        suggested_seconds: Math.min(60, Math.max(4, Math.ceil(seconds + 2))),
        message: '',
      }),
    )
  })
  world.on('GET /api/creatives/videos/speech/:id', ({ params }) =>
    removeWorkspaceId(takes.get(params.id)),
  )
  world.on('POST /api/creatives/videos/speech/:id/approve', ({ params }) =>
    removeWorkspaceId(takes.change(params.id, { status: 'approved' })),
  )

  world.on('GET /api/creatives/videos/:id/soundtrack', ({ params }) => {
    // The path parameter is text while the stored workspace_id is a number, so without the
    // conversion the strict comparison would match nothing.
    const matches = items.all().filter(({ workspace_id }) => workspace_id === Number(params.id))
    // The items key is left out, not sent as an empty list, when the video has no soundtracks.
    return {
      ...(matches.length > 0 && { items: matches.map(removeWorkspaceId) }),
      music_models: MUSIC_MODELS,
    }
  })
  world.on('POST /api/creatives/videos/:id/soundtrack', ({ params, json }) => {
    const { kind, model, prompt = '', render_id } = json<SoundtrackOrder>()
    const item = getVideo(params.id)
    if (kind !== 'music' && kind !== 'mix') throw refuse(422, 'Choose music or a mix.')
    // Only a mix starts from an existing render. For music this stays null, and the job below uses
    // that to choose between its two results.
    const source = kind === 'mix' ? renders.get(render_id) : null
    // The row exists before the job starts, so clients that ask in the meantime see it as running
    // and without a file.
    const { id } = items.add({
      workspace_id: item.id,
      kind,
      status: 'running',
      model: model ?? null,
      message: kind === 'music' ? prompt : UNMIXED,
      file_id: null,
    })
    world.job(MUSIC_MS, () => {
      // Music has no source render, so the empty list only keeps the destructuring valid; the
      // shots are used just for a mix.
      const { shots } = source?.preview.production_plan ?? { shots: [] }
      const file_id = source
        ? createVideoFile(
            `${item.name}, new soundtrack`,
            shots.map(({ picture, seconds }) => ({ number: picture, seconds })),
          )
        : generateAndStoreFakeSpeech(`${item.name}, music`, `${prompt} `.repeat(6), 'marlow')
      // The file is stored before the status changes, so a row that becomes ready gets its file id
      // in the same step.
      items.change(id, { status: 'ready', file_id })
      // A mix also becomes a version of the video: the new render takes over the source's plan,
      // status and production data, and differs in its file and message.
      if (source) renders.add({ ...source, file_id, message: UNMIXED })
    })
    return {
      success: true,
      message:
        kind === 'music'
          ? 'Your music request was sent.'
          : `Creating a new version of your movie. ${UNMIXED}`,
    }
  })
  world.on('POST /api/creatives/videos/:id/soundtrack/recommend', ({ json }) => {
    // Only the number of shots influences the answer, through the reason. The prompts are fixed
    // text.
    const { shots } = renders.get(json<SoundtrackOrder>().render_id).preview.production_plan
    return {
      music_prompt:
        'Warm acoustic guitar around 90 BPM, a light build, a clean ending, instrumental',
      effect_prompt: 'A distant hammer at the first cut',
      reason: `${shots.length} calm shots need music that stays in the background.`,
      limit: 'Suggested from the plan and sampled frames, not from listening.',
    }
  })
  world.on('POST /api/creatives/videos/:id/soundtrack/:item/hide', ({ params }) => {
    // Removes just the table row. The file store isn't touched, which is what the message
    // promises.
    items.remove(params.item)
    return { success: true, message: 'Removed here. The file stays in My Files.' }
  })
  return {
    /** Adds an approved voice recording of a video's script. */
    addApprovedRecording({ id, name }: StoredItem, script: string): Take {
      // Works without a timer or a revision check, so the caller gets the finished take
      // immediately. A 23-word script gives 10 seconds and a suggested length of 12.
      const seconds = estimateSpeechSeconds(script)
      return takes.add({
        workspace_id: id,
        status: 'approved',
        file_id: generateAndStoreFakeSpeech(`${name}, narration`, script, 'quorvin'),
        seconds,
        suggested_seconds: Math.ceil(seconds + 2),
        message: '',
      })
    },
  }
}

/**
 * Rounds to tenths of a second: 14 words / 2.3 = 6.09 becomes 6.1. Splitting an empty text still
 * yields one piece, so the result is 0.4 and not 0.
 */
const estimateSpeechSeconds = (script: string) =>
  Math.round((script.trim().split(/\s+/).length / WORDS_PER_SECOND) * 10) / 10

const MUSIC_MODELS = [
  { id: 'auto', name: 'Auto' },
  { id: 'lyria-3-clip-preview', name: 'Google Lyria Clip' },
  { id: 'lyria-3.5', name: 'Google Lyria 3.5' },
]
