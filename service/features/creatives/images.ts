/*
 * Imitates an image generator: a prompt leads to a ready-made illustration instead of a new
 * picture. A generate call records a running request and leaves the rest to a job, which stores
 * the file, adds a revision to the history and marks the request as completed. Clients follow the
 * progress by asking for the request under the ID that they chose themselves. Requests and
 * revisions are kept in memory, while the images go into the file storage shared with other
 * features.
 */
import type { ImageBrief } from '../../../src/creatives/images/images.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import { findIllustrationForTags } from './pictures.ts'

interface Order extends ImageBrief {
  session_id: string
  client_request_id: string
}

/**
 * Progress of one generation. `file_id` stays null until the job has stored the image.
 */
interface Request {
  id: string
  session_id: string
  status: string
  stage: string
  needs_attention: boolean
  file_id: number | null
  message: string
}

/**
 * A finished image in the history. `brief` keeps the whole order that led to it, while `model` and
 * `output` hold what was really used after the fallbacks.
 */
interface Revision {
  id: string
  session_id: string
  file_id: number
  title: string
  status: string
  created_at: string
  brief: object
  model: { id: string }
  output: { stage: string; aspect: string; size: string }
}

const createOutputFormat = (key: string, stage: string, aspect: string, size: string) => ({
  key,
  label: `${stage === 'draft' ? 'Draft' : 'Final'} · ${size}`,
  stage,
  aspect,
  size,
})

/**
 * The order matters: the first model and the first output of a model are the fallbacks for unknown
 * keys, and the assistant prefers later models.
 */
const MODELS = [
  {
    id: 'brush',
    name: 'Brush',
    references: 4,
    outputs: [
      createOutputFormat('draft-square', 'draft', '1:1', '512 × 512'),
      createOutputFormat('draft-wide', 'draft', '16:9', '768 × 432'),
      createOutputFormat('draft-tall', 'draft', '9:16', '432 × 768'),
      createOutputFormat('square', 'final', '1:1', '2048 × 2048'),
      createOutputFormat('wide', 'final', '16:9', '2560 × 1440'),
      createOutputFormat('tall', 'final', '9:16', '1440 × 2560'),
    ],
  },
  {
    id: 'studio',
    name: 'Studio',
    references: 16,
    outputs: [
      createOutputFormat('square', 'final', '1:1', '4096 × 4096'),
      createOutputFormat('portrait', 'final', '4:5', '3276 × 4096'),
    ],
  },
]

const DRAWING_MS = 4000
const SESSION = '3f0d6c1e-5b0a-4d6e-9a55-2f9f1c7b8e21'

/**
 * Endpoints for generating images from a prompt. To test other responses, include "slow" in the
 * prompt for one with `needs_attention`, or "refuse" for an error.
 */
export default function images(world: World) {
  const storedFiles = world.use(files)
  const requests = new Map<string, Request>()
  const revisions: Revision[] = []

  // Used for both the samples and finished jobs. An unknown model becomes the first one, and an
  // unknown output the first of the chosen model: `studio` with `wide` gives `square`, because
  // only `brush` has `wide`.
  const createImage = (order: Partial<Order>, createdAt = new Date().toISOString()) => {
    const model = MODELS.find(({ id }) => id === order.model) ?? MODELS[0]!
    const made = model.outputs.find(({ key }) => key === order.output) ?? model.outputs[0]!
    const { id } = storedFiles.add({
      content: new File(
        [findIllustrationForTags((order.prompt ?? '').toLowerCase())],
        'image.webp',
        {
          type: 'image/webp',
        },
      ),
      title: order.title ?? '',
      origin: 'outputs',
      created_at: createdAt,
    })
    // New revisions go to the front, so the history is listed from newest to oldest without
    // sorting.
    revisions.unshift({
      id: String(world.nextId()),
      session_id: order.session_id ?? '',
      file_id: id,
      title: order.title ?? '',
      status: 'completed',
      created_at: createdAt,
      brief: order,
      model: { id: model.id },
      output: made,
    })
    return id
  }
  /**
   * Create the sample images only when a user first opens the image generator, because other
   * features count all files.
   */
  let hasSamples = false
  const ensureSampleImagesExist = () => {
    if (hasSamples) return
    hasSamples = true
    world.outsideTransaction(() => {
      // The three samples get the offsets -203, -202 and -201. Adding the oldest first keeps the
      // revisions in order.
      for (const [index, prompt] of SAMPLES.entries())
        createImage(
          { title: 'Cottage by the harbor', prompt, session_id: SESSION, model: 'brush' },
          dateTimeFromNow(-200 - SAMPLES.length + index),
        )
    })
  }

  world.on('GET /api/creatives/images/options', () => {
    ensureSampleImagesExist()
    return { models: MODELS }
  })
  world.on('GET /api/creatives/images/history', ({ query }) => {
    // A session in the query wins over a file. A file without a revision leaves the session
    // undefined, which matches nothing, because `createImage` stores an empty text for a missing
    // session.
    const session =
      query.get('session_id') ??
      revisions.find(({ file_id }) => file_id === Number(query.get('file_id')))?.session_id
    return { items: revisions.filter(({ session_id }) => session_id === session) }
  })
  world.on('POST /api/creatives/images/assist', ({ json }) => {
    const {
      mode,
      prompt = '',
      stage,
      aspect,
    } = json<ImageBrief & { mode: string; stage: string }>()
    if (mode === 'choose') {
      const supportsStageAndAspect = ({ outputs }: (typeof MODELS)[number]) =>
        outputs.some((each) => each.stage === stage && each.aspect === aspect)
      // Final images in 1:1 are offered by both models, so the later one, `studio`, is chosen.
      // Final 16:9 is only found in `brush`. If no model fits, the first one is suggested.
      const model = MODELS.findLast(supportsStageAndAspect) ?? MODELS[0]
      return { model: model?.id, reason: 'Good at houses and natural light.' }
    }
    return {
      prompt: `${prompt.trim()}, in soft morning light, with room for a headline on the left`,
      reason: 'Added lighting and room for text.',
    }
  })
  world.on('POST /api/creatives/images/generate', ({ json }) => {
    const order = json<Order>()
    const { client_request_id: id = '', session_id = '', prompt = '' } = order
    if (!id) throw refuse(422, 'Give this request a name.')
    // Both refusals come before the request is recorded, so a refused prompt leaves nothing to ask
    // for later.
    if (/refuse/i.test(prompt))
      throw refuse(422, 'This image couldn’t be generated. Try a different description.')
    const request: Request = {
      id,
      session_id,
      status: 'running',
      stage: 'generating',
      needs_attention: /slow/i.test(prompt),
      file_id: null,
      message: '',
    }
    requests.set(id, request)
    // The job changes the same object that the map holds, so the status route sees the result.
    // `createImage` runs inside the job, so the file and its revision don't exist earlier and
    // their date is that of completion.
    world.job(DRAWING_MS, () => {
      Object.assign(request, {
        status: 'completed',
        stage: 'complete',
        needs_attention: false,
        file_id: createImage(order),
        message: 'Your image is ready. It’s in My Files, too.',
      })
    })
    // A copy, so that the job can't change this response afterwards.
    return { ...request }
  })
  world.on('GET /api/creatives/images/requests/:id', ({ params }) => {
    const request = requests.get(params.id)
    if (!request) throw refuse(404, 'This request no longer exists.')
    return request
  })
}

/**
 * Declared after the function that reads it, which works because the samples are created during a
 * request, when the module has long been evaluated.
 */
const SAMPLES = ['house by the sea', 'house in spring', 'construction trades house']
