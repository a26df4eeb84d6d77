/*
 * Answers requests about one shot of an existing render, without changing the render itself. Both
 * the prompt suggestion and the draft frame first find the shot in the render's plan. A draft
 * frame is created by a timed job, and its state is kept in memory under the name that the client
 * chose, so that the client can ask for it until it is completed.
 */
import { getShotFrameAsJpeg } from '../../company/movie.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import videos from './videos.ts'

interface ShotOrder {
  workspace_id: number
  expected_revision: number
  render_id: number
  shot: number
  direction: string
  client_request_id: string
}

interface Still {
  status: 'running' | 'completed'
  file_id: number | null
  message: string
}

const STILL_MS = 4000

/**
 * Endpoints for changing a single shot of a video. They suggest a new prompt, and create a draft
 * frame.
 */
export default function videoShots(world: World) {
  const { getVideo, renders } = world.use(videos)
  const storedFiles = world.use(files)
  const stills = new Map<string, Still>()
  const getShot = ({ workspace_id, expected_revision, render_id, shot }: Partial<ShotOrder>) => {
    // Called only for its checks: the item must be a video, and a given revision is looked up too.
    // The result isn't needed.
    getVideo(workspace_id, expected_revision)
    const { shots } = renders.get(render_id).preview.production_plan
    // Shot numbers start at 1 and are reassigned when a timeline changes, so the number is
    // searched in the plan of the given render.
    const found = shots.find(({ index }) => index === shot)
    if (!found) throw refuse(422, 'This shot no longer exists.')
    return found
  }

  world.on('POST /api/creatives/videos/shot-prompt', ({ json }) => {
    const order = json<ShotOrder>()
    const shot = getShot(order)
    if (!order.direction?.trim()) throw refuse(422, 'Describe what should change.')
    // Appends the request to the existing prompt. The outer trim removes the leading space when
    // the shot has no prompt yet.
    return {
      prompt:
        `${shot.prompt ?? ''} ${order.direction.trim()} Keep everything else as it is.`.trim(),
      changes: order.direction.trim(),
      risks: 'Small background details may look different.',
      prepared_by: 'assistant',
    }
  })
  world.on('POST /api/creatives/videos/shot-still', ({ json }) => {
    const order = json<ShotOrder>()
    const { picture } = getShot(order)
    // The client's own id is the key for polling. Sending the same id again starts over and
    // replaces the earlier entry.
    const id = order.client_request_id
    if (!id) throw refuse(422, 'Give the request a name.')
    const newStill: Still = {
      status: 'running',
      file_id: null,
      message: 'Creating your draft frame.',
    }
    // Stored before the job is scheduled, so a client that polls right away finds a running entry
    // instead of a 404.
    stills.set(id, newStill)
    world.job(STILL_MS, () => {
      // Uses the number after the shot's own picture, so the draft asks for a different frame from
      // the one in the movie.
      const content = new File(
        [new Uint8Array(getShotFrameAsJpeg(picture + 1))],
        'draft-frame.jpg',
        {
          type: 'image/jpeg',
        },
      )
      const { id: file_id } = storedFiles.add({ content, title: 'Draft frame', origin: 'outputs' })
      // Puts a new object into the map, so the one that was already returned to the client stays
      // unchanged.
      stills.set(id, { status: 'completed', file_id, message: 'Your draft frame is ready.' })
    })
    return newStill
  })
  world.on('GET /api/creatives/videos/shot-still/:id', ({ params }) => {
    const found = stills.get(params.id)
    if (!found) throw refuse(404, 'This frame no longer exists.')
    return found
  })
}
