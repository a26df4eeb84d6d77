/*
 * Simulates the whole life of a video: planning from a brief, confirmation, timed rendering, and
 * the files and chat messages that result. A preview request stores an unconfirmed render; a
 * decision then cancels it or queues it, after which jobs report progress and a last step creates
 * the clips and usually the movie. Each new version inherits the clips of the one it continues, so
 * unchanged shots aren't made again. A map in memory remembers which pictures each stored video
 * shows, and both the frame endpoints and the reuse of clips depend on it. The returned object
 * gives other features the same tables and steps without going through requests.
 */
import { randomUUID } from 'node:crypto'
import { normalizeVideoProject, type VideoProject } from '../../../src/creatives/video/project.ts'
import { makeFile } from '../../company/makeFile.ts'
import { createSampleVideo, getShotFrameAsJpeg } from '../../company/movie.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import files from '../files/files.ts'
import items, { type StoredItem } from './items.ts'
import { REFERENCES } from './media.ts'
import { postResultInChat } from './postResultInChat.ts'
import {
  createPlan,
  replaceShotPictures,
  applyShotChange,
  applyTimelineChange,
  type Plan,
  type ShotChange,
  type TimelineChange,
} from './videoPlans.ts'

export interface Clip {
  shot: number
  file_id: number
  synced_file_id?: number
  seconds: number
  /**
   * Length of the stored clip, which is one second more than the shot uses in the movie.
   */
  native_seconds: number
}

export interface Render {
  id: number
  workspace_id: number
  revision: number
  status: string
  file_id: number | null
  message: string
  delivered_seconds?: number
  lip_sync_redo_reason?: string
  preview: {
    production_plan: Plan
    aspect_ratio: string
    seconds: number
    prompt: string
    thread_id: number
    reference_notice?: string
  }
  /**
   * The clips are carried from version to version; the remaining fields describe how the latest
   * rendering ended.
   */
  production: Record<string, unknown> & { clip_files?: Clip[] }
  progress?: Record<string, unknown>
}

/**
 * Describes the bodies of several endpoints together, and each endpoint reads just the fields it
 * needs.
 */
interface Order {
  workspace_id: number
  expected_revision: number
  thread_id: number
  sample_seconds: 8 | null
  generate_now: boolean
  clip_review_only: boolean
  resume_render_id: number
  replace_shots: number[]
  timeline_edit: TimelineChange
  shot_edit: ShotChange & { mode: string }
  lip_sync_redo: 'basic' | 'advanced'
}

const PLAN_MS = 1000
const RENDER_MS = 10_000
/**
 * A render in one of these states blocks a new plan for the same brief and still accepts progress
 * updates. A plan that awaits confirmation isn't among them.
 */
const WORKING_STATUSES = ['queued', 'rendering', 'attention']

/**
 * Endpoints for videos, with their briefs, plans and footage. To see how the app handles problems,
 * write "demo partial" or "demo uncertain" into the brief, for example.
 */
export default function videos(world: World) {
  const briefs = world.use(items)
  const storedFiles = world.use(files)
  const chats = world.use(conversations)
  const renders = world.table<Render>({ item: 'render', sort: (one, other) => other.id - one.id })
  /** For each video brief, the id of the conversation about it. */
  const threads = new Map<number, number>()

  const getVideo = (id: unknown, revision?: unknown): StoredItem => {
    // With a revision, the lookup goes through getAtRevision; without one, it takes the current
    // item.
    const item = revision === undefined ? briefs.get(id) : briefs.getAtRevision(id, revision)
    // The table also holds other kinds of creatives, and their ids are answered as if no such
    // video existed.
    if (item.kind !== 'video') throw refuse(404, 'This video no longer exists.')
    return item
  }
  // Stored data is normalized at each read, so the code below works with a complete project and
  // not with the raw data.
  const getVideoProject = (item: StoredItem): VideoProject => normalizeVideoProject(item.data)
  const getVideoRenders = (videoId: unknown) =>
    renders.all().filter(({ workspace_id }) => workspace_id === Number(videoId))
  // Takes the internal workspace_id out of renders before they are sent to the client.
  const toVideoRenderResponse = ({ workspace_id: _, ...render }: Render) => render
  const getOrCreateVideoThreadId = (
    item: StoredItem,
    requestedThreadId?: number | null,
  ): number => {
    const savedThreadId = threads.get(item.id)
    // A saved conversation wins over the requested one: with 5 saved and 8 requested, the result
    // is 5. The requested id counts only while nothing is saved. If the chosen conversation can't
    // be found, a new one is created and remembered.
    const thread =
      chats.threads.find(savedThreadId ?? requestedThreadId)?.id ??
      chats.threads.add({ title: item.name }).id
    threads.set(item.id, thread)
    return thread
  }

  const waiting: (() => void)[] = []
  world.on('GET /api/creatives/videos/options', () => {
    // Taking everything out of the list before running it makes each callback run once, even
    // though the options are requested repeatedly. A callback that is added later waits for the
    // next request.
    for (const begin of waiting.splice(0)) begin()
    return OPTIONS
  })

  world.on('GET /api/creatives/videos/sessions', ({ query }) => {
    const matches = briefs
      .all()
      .filter(({ kind, name }) => kind === 'video' && matchesSearch(query, name))
      .map(({ id, name, revision, updated_at }) => ({ id, name, revision, updated_at }))
    const { rows, pagination } = paginate(matches, query, 20)
    return { items: rows, pages: pagination.last_page }
  })
  world.on('GET /api/creatives/videos/assets', ({ query }) => {
    // Gathers the files that belong to videos: finished movies, their clips, and the references of
    // all video briefs.
    const used = new Set(
      renders
        .all()
        .flatMap(({ file_id, production }) => [
          file_id,
          ...(production.clip_files ?? []).map((clip) => clip.file_id),
        ]),
    )
    for (const item of briefs.all())
      if (item.kind === 'video')
        for (const { file_id } of getVideoProject(item).references) used.add(file_id)
    // Archived files are left out in both cases. With the scope “files” the remaining ones are all
    // listed; otherwise just those gathered above.
    const matches = storedFiles
      .all()
      .filter(({ id, archived }) => !archived && (query.get('scope') === 'files' || used.has(id)))
      .toSorted((one, other) => other.created_at.localeCompare(one.created_at))
      .map(({ id, title, content, origin }) => ({
        id,
        name: content.name,
        title,
        mime: content.type,
        size: content.size,
        origin: origin === 'outputs' ? 'output' : 'upload',
      }))
    const { rows, pagination } = paginate(matches, query, 24)
    return { files: rows, pages: pagination.last_page }
  })
  /**
   * For each stored video, the numbers of the images that it shows one after the other, with their
   * duration in seconds.
   */
  const pictures = new Map<number, { number: number; seconds: number }[]>()
  const createVideoFrameResponse = (fileId: string | undefined, timeInSeconds: number) => {
    const { content } = storedFiles.get(fileId)
    if (!content.type.startsWith('video/')) throw refuse(404, 'This file isn’t a video.')
    let end = 0
    const parts = pictures.get(Number(fileId)) ?? []
    // Adds up the lengths until the sum passes the requested time. For parts of 4, 4 and 2
    // seconds, second 5 falls into the second part, because 4 isn't greater than 5 but 8 is. A
    // time after the end shows the last part, and a video without known parts falls back to
    // picture 1.
    const part = parts.find(({ seconds }) => (end += seconds) > timeInSeconds) ?? parts.at(-1)
    return new Response(new Uint8Array(getShotFrameAsJpeg(part?.number ?? 1)), {
      headers: { 'Content-Type': 'image/jpeg' },
    })
  }
  // Without the “at” parameter, Number(null) is 0, so the poster shows the first picture.
  world.on('GET /api/creatives/videos/assets/:id/poster', ({ params, query }) =>
    createVideoFrameResponse(params.id, Number(query.get('at'))),
  )
  world.on('GET /api/creatives/videos/assets/:id/frame', ({ params, query }) =>
    createVideoFrameResponse(params.id, Number(query.get('at'))),
  )
  const storeSampleVideoFile = (
    name: string,
    parts: { number: number; seconds: number }[],
    title = name,
  ) => {
    // Slashes, backslashes and colons are replaced in the file name only; the title keeps the
    // original text.
    const { id } = storedFiles.add({
      content: createSampleVideo(`${name.replaceAll(/[/\\:]/g, '-')}.webm`, parts),
      title,
      origin: 'outputs',
    })
    // Has to follow the storing, because the file's id is the key.
    pictures.set(id, parts)
    return id
  }

  world.on('POST /api/creatives/videos/:id/conversation', ({ params, json }) => {
    const { expected_revision, thread_id } = json<Order>()
    return {
      thread_id: getOrCreateVideoThreadId(getVideo(params.id, expected_revision), thread_id),
    }
  })
  world.on('GET /api/creatives/videos/:id/renders', ({ params }) => {
    const found = getVideoRenders(getVideo(params.id).id)
    // A video without renders is answered with an empty object, not an empty list.
    return found.length > 0 ? { renders: found.map(toVideoRenderResponse) } : {}
  })

  world.on('POST /api/creatives/workspace/:id/export', ({ params, json }) => {
    const item = getVideo(params.id, json<Order>().expected_revision)
    const { brief, script, audio } = getVideoProject(item)
    // Empty sections become falsy values and are filtered out before joining, so the document has
    // no blank gaps or lone headings.
    const text = [`# ${item.name}`, brief, script && `## Script\n\n${script}`, audio]
    const content = makeFile(`${item.name}.pdf`, text.filter(Boolean).join('\n\n'))
    const { id } = storedFiles.add({ content, title: item.name, origin: 'outputs' })
    return { success: true, file_id: id, message: 'Your brief is in My Files.' }
  })

  const postStatusInChat = (
    thread_id: number,
    response: string,
    status: string,
    operation_uuid?: string,
  ) =>
    postResultInChat(chats, thread_id, {
      response,
      status,
      ...(operation_uuid && { operation_uuid }),
    })

  world.on('POST /api/creatives/videos/preview', async ({ json }) => {
    const order = json<Order>()
    const item = getVideo(order.workspace_id, order.expected_revision)
    const brief = getVideoProject(item)
    // Requires an explicit false. A missing value is refused too, so this endpoint can only lead
    // to a plan.
    if (order.generate_now !== false) throw refuse(422, 'Confirm a plan before you create footage.')
    const thread_id = chats.threads.find(order.thread_id)?.id
    if (!thread_id) throw refuse(422, 'Open the video’s conversation.')
    // Checked before the wait, so a second request fails at once with a conflict while a render of
    // the same brief is under way.
    if (getVideoRenders(item.id).some(({ status }) => WORKING_STATUSES.includes(status)))
      throw refuse(409, 'A video for this brief is still being created.')
    // Keeps the request open for the planning time; nothing has been stored up to here.
    await new Promise<void>((done) => void world.job(PLAN_MS, done))
    // Ends with a question in the chat instead of a plan, and creates no render.
    if (/demo question/i.test(brief.brief))
      return {
        success: false,
        status: 'question',
        conversation: postStatusInChat(
          thread_id,
          'Which house should the video show: 12 Harbor Street, or the bakery on Quay Road?',
          'question',
        ),
      }
    // An id to resume turns the order into a change of that version. Without it, the plan is built
    // afresh from the brief.
    const source = order.resume_render_id ? renders.get(order.resume_render_id) : null
    const plan = source
      ? buildRevisedVideoPlan(source, order)
      : createPlan(brief, order.sample_seconds === 8)
    const render = createUnconfirmedRender(item, plan, source, thread_id)
    return {
      render: toVideoRenderResponse(render),
      message: 'Your plan is ready. Review it, then confirm.',
    }
  })

  /**
   * Creates a new version of the video, which is only rendered after the user has confirmed its
   * plan. `source` is the earlier version that it continues or changes.
   */
  function createUnconfirmedRender(
    item: StoredItem,
    production_plan: Plan,
    source?: Render | null,
    thread_id = getOrCreateVideoThreadId(item),
  ): Render {
    const { brief, script, audio, aspect_ratio } = getVideoProject(item)
    // Records the revision that was planned and copies the list of existing clips, which lets the
    // final step recognize the shots it can keep.
    return renders.add({
      workspace_id: item.id,
      revision: item.revision,
      status: 'awaiting_confirmation',
      file_id: null,
      message: 'Review the plan. Nothing is created until you confirm it.',
      preview: {
        production_plan,
        aspect_ratio,
        seconds: production_plan.seconds,
        prompt: [brief, script, audio].filter(Boolean).join('\n\n'),
        thread_id,
      },
      production: { clip_files: source?.production.clip_files ?? [] },
    })
  }

  /**
   * Creates the plan for a new version of an existing video, with the changes that the user has
   * requested.
   */
  function buildRevisedVideoPlan(source: Render, order: Partial<Order>): Plan {
    // Both fields describe how the earlier version came about. Left in, an old clip mark would
    // make the new version end as a single clip again.
    const { clip_review: _, timeline_source: __, ...earlier } = source.preview.production_plan
    const basePlan = { ...earlier, lip_sync_redo: false }
    const { lip_sync_redo, timeline_edit, shot_edit, replace_shots = [] } = order
    // A new lip sync changes only the settings and leaves the shots alone; other changes in the
    // same order aren't applied.
    if (lip_sync_redo) {
      const settings = { ...basePlan.settings, lip_sync_tier: lip_sync_redo }
      return { ...basePlan, lip_sync_redo: true, settings }
    }
    // If both kinds of edit are sent, the timeline edit wins.
    const change = timeline_edit ?? shot_edit
    if (!change) return replaceShotPictures(basePlan, replace_shots)
    // A timeline edit already gives new shots another picture. A shot edit keeps the order of the
    // shots, so the numbers in replace_shots still fit after it, and only those shots get another
    // picture.
    const changed = timeline_edit
      ? {
          ...applyTimelineChange(basePlan, timeline_edit),
          timeline_source: { render_id: source.id, revision: source.revision },
        }
      : replaceShotPictures(
          applyShotChange(basePlan, { ...change, direction: shot_edit?.direction ?? '' }),
          replace_shots,
        )
    // For a clip alone, the plan still contains all shots, and the mark tells the final step which
    // one to deliver.
    return order.clip_review_only
      ? { ...changed, clip_review: { shot: change.shot, source_render_id: source.id } }
      : changed
  }

  world.on('POST /api/creatives/videos/renders/:id/decision', ({ params, json }) => {
    const render = renders.get(params.id)
    const { decision } = json<{ decision: string }>()
    // Makes the decision repeatable: if a response was lost and the client asks again, it gets the
    // current state and no second rendering starts.
    if (render.status !== 'awaiting_confirmation') return { render: toVideoRenderResponse(render) }
    if (decision === 'cancel')
      return {
        render: toVideoRenderResponse(
          renders.change(render.id, {
            status: 'cancelled',
            message: 'The plan was canceled. Nothing was created.',
          }),
        ),
      }
    // The same id goes into the message at the start and the one at the end, which ties both to
    // one operation.
    const operation = randomUUID()
    const { thread_id } = render.preview
    const queued = renders.change(render.id, {
      status: 'queued',
      message: 'Your video is next. You can leave this panel.',
    })
    const conversation = postStatusInChat(
      thread_id,
      `Creating “${briefs.get(render.workspace_id).name}”.`,
      'queued',
      operation,
    )
    simulateVideoRendering(render.id, () => {
      // Reads the render again, because the status and message of the outcome were stored after
      // this request had been answered.
      const { message, status } = renders.get(render.id)
      // The chat uses the word “succeeded” for a completed render; other outcomes keep their own
      // status.
      postStatusInChat(thread_id, message, status === 'completed' ? 'succeeded' : status, operation)
    })
    return { render: { ...toVideoRenderResponse(queued), conversation } }
  })

  /** Simulates the rendering of a video: one shot after the other, then the complete movie. */
  function simulateVideoRendering(id: number, done: () => void) {
    const { shots } = renders.get(id).preview.production_plan
    shots.forEach((shot, index) => {
      // Spreads the updates over the rendering time. Three shots are reported after about 0.5, 3.8
      // and 7.2 seconds, and the render finishes after 10.
      world.job((RENDER_MS * index) / shots.length + 500, () => {
        // An update that comes after the render has ended is dropped, so it can't turn a finished
        // render back into a running one.
        if (!WORKING_STATUSES.includes(renders.get(id).status)) return
        renders.change(id, {
          status: 'rendering',
          message: 'Creating your video.',
          progress: {
            stage: 'Making shot',
            shot: shot.index,
            shot_count: shots.length,
            updated_at: new Date().toISOString(),
          },
        })
      })
    })
    world.job(RENDER_MS, () => {
      // The result is stored before done is called, because the callback reads the final message
      // from the table.
      finishRender(renders.get(id))
      done()
    })
  }

  function finishRender(render: Render): Render {
    const item = briefs.get(render.workspace_id)
    const { production_plan: plan } = render.preview
    // Reads the current brief, so the demo phrases are those it contains when rendering ends, in
    // upper or lower case.
    const words = getVideoProject(item).brief.toLowerCase()
    const isDemoRequested = (demoName: string) => words.includes(`demo ${demoName}`)
    const existingClips = render.production.clip_files ?? []
    // Happens only without earlier clips, so continuing a partial version can complete it.
    const isPartial = isDemoRequested('partial') && existingClips.length === 0
    // Leaves out the last shot but keeps at least one: three shots become two, and one stays one.
    const shots = isPartial ? plan.shots.slice(0, Math.max(1, plan.shots.length - 1)) : plan.shots
    const clip_files = shots.map(({ index, seconds, picture }): Clip => {
      const parts = [{ number: picture, seconds: seconds + 1 }]
      // A clip is reused when both its shot number and its picture match. If shot 2 changed from
      // picture 2 to 7, the old clip no longer fits and a new file is stored, while the other
      // shots keep theirs.
      const old = existingClips.find(
        ({ shot, file_id }) => shot === index && pictures.get(file_id)?.[0]?.number === picture,
      )
      if (old) return old
      const file_id = storeSampleVideoFile(`${item.name}, shot ${index}`, parts)
      // The clip is one second longer than its shot, matching the extra second in the parts above.
      return { shot: index, file_id, seconds, native_seconds: seconds + 1 }
    })
    // Stores the outcome and returns the changed render. The merged production comes after the
    // extra fields, because their own production would otherwise replace the clips. Within it, the
    // standard texts come first and the specific values last, so the latter win. Progress is
    // emptied in all cases.
    const endRender = (status: string, message: string, extraFields: Partial<Render> = {}) =>
      renders.change(render.id, {
        status,
        message,
        progress: {},
        ...extraFields,
        production: { ...REVIEW, ...render.production, clip_files, ...extraFields.production },
      })
    // Tested before the other outcomes, so this phrase wins if the brief contains several. The
    // clips are saved even though the render fails.
    if (isDemoRequested('uncertain'))
      return endRender('failed', 'The provider stopped responding. Checking the result.', {
        production: { failure: { effect_uncertain: true, provider_status: 'timeout' } },
      })
    // Fails only on a first attempt. A lip sync redo, or any version that already has clips, gets
    // past this point.
    if (isDemoRequested('lip sync') && !plan.lip_sync_redo && existingClips.length === 0)
      return endRender('failed', 'The lips couldn’t be synced. Your footage is saved.', {
        production: { failure: { effect_uncertain: false, provider_status: 'lip_sync_failed' } },
      })
    if (isPartial)
      return endRender('partial', 'Some shots are saved, but the movie hasn’t been assembled yet.')
    if (plan.clip_review) {
      // Delivers the file of the one shot that was marked, so no movie is assembled and no
      // delivered length is set.
      const { shot } = plan.clip_review
      const isOther = isDemoRequested('character')
      return endRender(
        isOther ? 'clip_needs_review' : 'clip_ready',
        `Shot ${shot} is ready to watch.`,
        {
          file_id: clip_files.find((clip) => clip.shot === shot)?.file_id ?? null,
          production: {
            review: {
              ...REVIEW.review,
              revision_check: {
                explanation: 'The change you asked for is visible from the first second.',
              },
              identity_check: isOther
                ? {
                    status: 'mismatch',
                    explanation: 'The person looks different from the picture.',
                  }
                : { status: 'match', explanation: '' },
            },
          },
        },
      )
    }
    // Uses the planned lengths, not the longer ones of the clips, so the movie lasts exactly as
    // long as the plan says.
    const parts = plan.shots.map(({ picture, seconds }) => ({ number: picture, seconds }))
    return endRender(
      'completed',
      'Your video is ready. Its movie and source shots are in My Files.',
      {
        file_id: storeSampleVideoFile(item.name, parts),
        delivered_seconds: plan.seconds,
        production: isDemoRequested('character')
          ? { warnings: ['Shot 2 used the supplied character image as this shot’s first frame.'] }
          : {},
      },
    )
  }

  return {
    /**
     * Calls a function when the options for videos are requested for the first time. The sample
     * videos are only rendered then, so that My Files contains no videos before.
     */
    runOnFirstVisit: (begin: () => void) => void waiting.push(begin),
    briefs,
    renders,
    getBrief: getVideoProject,
    getVideo,
    createRender: createUnconfirmedRender,
    finishRender,
    createVideoFile: storeSampleVideoFile,
    // Covers movies and clips alike, because both are stored through the same function.
    getVideoFileIds: () => [...pictures.keys()],
  }
}

/**
 * Standard texts that endRender puts under the production data of a finished render. A single clip
 * extends the inner object with its own checks.
 */
const REVIEW = {
  review: {
    visual: 'The house, roof, and crew are clearly visible in every shot.',
    motion_and_timing: 'The movement is calm, and cuts match the narration.',
    audio: 'The voice is clear.',
    application: 'Works well on a website or in a social post.',
    limitations: 'Only sample frames were checked.',
  },
  review_limit: 'An automated check reviewed sample frames. Watch the movie before you share it.',
}

/**
 * Tells the app what it may offer. The 12 shots match the limit of the planner, so both have to
 * change together.
 */
const OPTIONS = {
  available: true,
  generate_authorization_version: 1,
  panel_conversation_version: 1,
  speech_version: 1,
  lip_sync_available: true,
  lip_sync_redo_version: 1,
  clip_review_version: 1,
  shot_duration_edit_version: 1,
  timeline_edit_version: 1,
  max_seconds: 60,
  max_shots: 12,
  max_script_characters: 24_000,
  aspect_ratios: ['16:9', '9:16'],
  voice_personas: ['quorvin', 'linden', 'marlow'],
  caption_fonts: ['Lato', 'Georgia'],
  references: REFERENCES,
  video_models: [
    { id: 'auto', label: 'Auto · match my references', available: true },
    {
      id: 'veo-lite',
      label: 'Veo Lite · quick and light',
      available: true,
      reference_images: false,
    },
    { id: 'veo', label: 'Veo · detailed', available: true },
    {
      id: 'portrait-speech',
      label: 'Portrait speech · animated from your audio',
      available: true,
      audio_reference: true,
    },
    { id: 'studio-max', label: 'Studio Max', available: false },
  ],
}
