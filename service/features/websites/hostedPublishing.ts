/*
 * Keeps three tables, for drafts, automations and publication dates, and answers the workspace
 * requests that read or change them. A generated draft goes from running to completed or failed in
 * a background job, and importing it copies it into the site's content and media. An automation
 * gets its dates first; then a job turns the earliest planned date into a content record that is
 * scheduled or waits for approval. Approving a date starts the job for the next one. The calendar
 * joins these dates with content that was written by hand or imported.
 */
import { addDaysToIsoDate, toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import { dateFromNow } from '../../company/dates.ts'
import { addMinutes, convertLocalTimeToDate } from '../../company/localTimes.ts'
import { PHOTO } from '../../company/photo.ts'
import { escapeXml } from '../../company/xml.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedContent, { addContentHash, type ContentKind } from './hostedContent.ts'
import hostedMedia from './hostedMedia.ts'
import hostedWorkspace, {
  getSearchResultsPage,
  throwIfContentChanged,
  SITE_ZONE,
  getCurrentSiteTime,
} from './hostedWorkspace.ts'

/**
 * No generated text is stored. The title and the HTML are derived from the prompt whenever they
 * are needed, so changing the prompt would change both.
 */
interface Draft {
  id: number
  kind: 'page' | 'blog' | 'event' | 'media'
  prompt: string
  state: 'running' | 'completed' | 'failed'
  error: string | null
  has_image: boolean
  /** ID of the page, article or event that the draft was saved as. Null if it wasn't saved. */
  record_id: number | null
  /**
   * Kept apart from `record_id` because a media draft is saved without a record, so its
   * `record_id` stays null after the import.
   */
  is_saved?: boolean
  created_at: string
}

interface Program {
  id: number
  name: string
  kind: 'blog' | 'event'
  status: 'active' | 'paused'
  /** Whether the automation publishes its articles without approval. */
  is_automatic: boolean
  /**
   * When and where the events that the automation publishes take place. Null if it writes articles.
   */
  event: EventPlan | null
  authorization_expires_at: string
  created_at: string
}

/**
 * Starts as "planned". The writing job moves it to "awaiting_approval", or to "scheduled" if the
 * automation needs no approval. Approval then makes it "scheduled" or "published", depending on
 * whether its time has passed.
 */
interface Occurrence {
  id: number
  program_id: number
  topic: string
  /** When the article or event is published, in the site's time zone. */
  at: string
  status: 'planned' | 'awaiting_approval' | 'published' | 'scheduled'
  record_id: number | null
  /**
   * Rises by one with each rescheduling. The calendar sends it as "version 1" in `updated_at`, and
   * a rescheduling request has to send the same text back.
   */
  version: number
}

interface EventPlan {
  /**
   * Days between the publication and the event itself, so that an event can be announced in
   * advance.
   */
  offset_days: number
  time: string
  duration_minutes: number
  venue: string
}

interface ProgramRequest {
  objective: string
  timezone: string
  auto_publish: boolean
  start_at: string
  end_at: string
  /**
   * Weekdays count from 1 for Monday to 7 for Sunday. The time is local to the `timezone` of the
   * request, not to the site.
   */
  cadence: { weekday: number; time: string }
  topic_plan: { topic: string }[]
  content_policy: { kind: 'blog' | 'event'; event?: EventPlan }
}

const WRITING_MS = 4000
/**
 * Also sent to the client with the calendar, so that both agree on how far ahead dates are
 * planned.
 */
const HORIZON_DAYS = 45

/**
 * Endpoints for the generated drafts of a hosted site, its publishing calendar, and the automations
 * that write and publish on certain dates.
 */
export default function hostedPublishing(world: World) {
  const { registerSection, registerAction } = world.use(hostedWorkspace)
  const content = world.use(hostedContent)
  const drafts = world.table<Draft>({ item: 'draft' })
  const programs = world.table<Program>({
    item: 'automation',
    blank: { status: 'active', is_automatic: false, event: null },
  })
  const occurrences = world.table<Occurrence>({ item: 'publication', blank: { version: 1 } })

  // Takes the text before the first period or line break, cut to 60 characters. The sample prompt
  // below has no period before its end, so its title stops after “include and”. A prompt that
  // starts with a period leaves nothing, which gives “A new draft”.
  const getDraftTitleFromPrompt = ({ prompt }: Draft) =>
    prompt.split(/[.\n]/)[0]?.slice(0, 60) || 'A new draft'
  const getDraftHtml = (draft: Draft) =>
    `<h2>${escapeXml(getDraftTitleFromPrompt(draft))}</h2><p>${escapeXml(draft.prompt)}</p>`
  // `result` is false until the draft is completed. Events carry their HTML in a different field
  // from pages and articles, and media drafts have no HTML at all. After an import, the record ID
  // is included too, which is null for media.
  const toDraftResponse = (draft: Draft) => {
    const { id, kind, state, error, created_at, record_id } = draft
    const body = kind === 'event' ? 'description_html' : 'content_html'
    return {
      job_id: id,
      kind,
      state,
      error,
      created_at,
      result: state === 'completed' && {
        title: getDraftTitleFromPrompt(draft),
        ...(kind !== 'media' && { [body]: getDraftHtml(draft) }),
        ...(draft.has_image && {
          image: { base64: PHOTO.toString('base64'), mime: 'image/png' },
          image_alt: getDraftTitleFromPrompt(draft),
        }),
        ...(draft.is_saved && { _draft_import: { verified: true, record: { id: record_id } } }),
      },
    }
  }
  drafts.add({
    kind: 'blog',
    prompt: 'How to read a roofer’s estimate: what it should include and what’s often missing.',
    state: 'completed',
    error: null,
    has_image: true,
    record_id: null,
    created_at: `${dateFromNow(-1)} 16:20:00`,
  })

  registerSection('jobs', ({ query }) => {
    const { items, ...page } = getSearchResultsPage(drafts.all(), query, getDraftTitleFromPrompt)
    const rows = items.map((draft) => {
      const { id, kind, state, created_at, error } = draft
      return {
        id,
        kind,
        state,
        created_at,
        title: getDraftTitleFromPrompt(draft),
        error_message: error,
      }
    })
    return { ...page, items: rows }
  })
  registerSection('job', ({ query }) => toDraftResponse(drafts.get(query.get('job_id'))))
  registerAction<{
    kind: Draft['kind']
    prompt: string
    include_image: boolean
    output_mode: string
  }>('generate', ({ kind = 'blog', prompt = '', include_image = false, output_mode }) => {
    // A request without `output_mode` is refused as well, with the same message as an empty
    // prompt.
    if (!prompt.trim() || output_mode !== 'draft') throw refuse(422, 'Describe what to write.')
    const draft = drafts.add({
      kind,
      prompt,
      state: 'running',
      error: null,
      has_image: include_image,
      record_id: null,
      created_at: getCurrentSiteTime(),
    })
    // The response below describes the draft as just added, still running. The client learns the
    // outcome by reading the "job" section later.
    world.job(WRITING_MS, () => {
      // Lets a prompt trigger the failure path: “Why we refuse cheap slate” ends as failed with an
      // error message. The match is case-sensitive.
      const isRefused = prompt.includes('refuse')
      drafts.change(draft.id, {
        state: isRefused ? 'failed' : 'completed',
        error: isRefused ? 'Essential facts are missing.' : null,
      })
    })
    return toDraftResponse(draft)
  })
  registerAction<{ job_id: number }>('import', ({ job_id }) => {
    const draft = drafts.get(job_id)
    if (draft.state !== 'completed') throw refuse(422, 'This draft isn’t ready yet.')
    // Makes a repeated import harmless: without this, a second request would add the image and the
    // record again.
    if (draft.is_saved) return {}
    drafts.change(draft.id, { is_saved: true })
    if (draft.has_image)
      world.use(hostedMedia).addImage(`${getDraftTitleFromPrompt(draft)}.png`, 'image/png', PHOTO, {
        alt_text: getDraftTitleFromPrompt(draft),
      })
    // An image has no page, article or event to create. Leaving here also keeps "media" away from
    // `SECTIONS`, which has no entry for it.
    if (draft.kind === 'media') return {}
    const kind = SECTIONS[draft.kind]
    const record = content.add({
      kind,
      title: getDraftTitleFromPrompt(draft),
      status: 'draft',
      [kind === 'events' ? 'description_html' : 'content_html']: getDraftHtml(draft),
    })
    drafts.change(draft.id, { record_id: record.id })
    return {}
  })

  /**
   * Adds the dates on which an automation publishes something, for the next `HORIZON_DAYS` days at
   * most.
   */
  function addPlannedPublishingDates(
    program: Program,
    request: Pick<ProgramRequest, 'start_at' | 'end_at' | 'cadence' | 'topic_plan' | 'timezone'>,
  ) {
    // ISO dates sort chronologically as text, so the first one is the earlier limit. On 2026-12-22
    // the horizon is 2027-02-05, which wins over an end date of 2027-06-01.
    const last = [request.end_at.slice(0, 10), dateFromNow(HORIZON_DAYS)].toSorted()[0] ?? ''
    let count = 0
    for (let days = 0; dateFromNow(days) <= last; days++) {
      const day = dateFromNow(days)
      // Reading noon UTC with a UTC method keeps the weekday independent of the server's time
      // zone. Sunday is 0 in JavaScript and becomes 7 to match `cadence.weekday`.
      const weekday = new Date(`${day}T12:00:00Z`).getUTCDay() || 7
      if (day < request.start_at.slice(0, 10) || weekday !== request.cadence.weekday) continue
      // The date and time are read in the zone of the request and stored in that of the site:
      // 09:00 in Los Angeles becomes 12:00 in New York, and 23:00 becomes 02:00 on the next day.
      const time = convertLocalTimeToDate(`${day}T${request.cadence.time}`, request.timezone)
      // Leaves out today's date if its time has passed. This comes before the topic is picked, so
      // no topic is used up by a skipped date.
      if (time.getTime() < Date.now()) continue
      // Topics repeat in order: with three of them, the fourth date gets the first topic again. An
      // empty plan makes the index NaN, and the name of the automation is used instead.
      const topic = request.topic_plan[count++ % request.topic_plan.length]?.topic ?? program.name
      occurrences.add({
        program_id: program.id,
        topic,
        at: `${toZonedDateTimeLocal(time, SITE_ZONE).replace('T', ' ')}:00`,
        status: 'planned',
        record_id: null,
      })
    }
  }

  /**
   * Writes the next draft of a publishing automation, unless another draft still has to be
   * approved.
   */
  function startWritingNextDraft(programId: number) {
    world.job(WRITING_MS, () => {
      // Read when the job runs, not when it is requested, so that pausing the automation in the
      // meantime still stops the draft.
      const { kind, status, is_automatic, event } = programs.get(programId)
      const programOccurrences = occurrences
        .all()
        .filter(({ program_id }) => program_id === programId)
      const next = programOccurrences
        .toSorted((one, other) => one.at.localeCompare(other.at))
        .find((it) => it.status === 'planned')
      const isWaiting = programOccurrences.some((it) => it.status === 'awaiting_approval')
      // One draft at a time waits for approval. Approving it calls this function again, which is
      // how the series continues.
      if (!next || isWaiting || status !== 'active') return
      const html = `<p>${escapeXml(next.topic)}: what to do first and who to call.</p>`
      // The record stays a draft but already holds times derived from `next.at`: the start and end
      // for an event, the publishing time for an article.
      const record = content.add({
        kind: SECTIONS[kind],
        title: next.topic,
        status: 'draft',
        ...(event
          ? { description_html: html, ...getEventTimesAndVenue(event, next.at) }
          : { content_html: html, published_at: next.at }),
      })
      occurrences.change(next.id, {
        record_id: record.id,
        status: is_automatic ? 'scheduled' : 'awaiting_approval',
      })
    })
  }

  const weekly = programs.add({
    name: 'A tip for every Friday',
    kind: 'blog',
    authorization_expires_at: dateFromNow(120),
    created_at: `${dateFromNow(-30)} 10:00:00`,
  })
  // Weekday 5 is Friday. The end lies 120 days ahead, but the planning horizon stops the dates
  // after 45.
  addPlannedPublishingDates(weekly, {
    start_at: dateFromNow(3),
    end_at: dateFromNow(120),
    cadence: { weekday: 5, time: '09:00' },
    timezone: SITE_ZONE,
    topic_plan: [{ topic: 'Clean gutters' }, { topic: 'Loose slates' }, { topic: 'Moss' }],
  })
  const waiting = content.add({
    kind: 'blog',
    title: 'Five signs of a tired roof',
    status: 'draft',
    content_html:
      '<p>Look up from the street first. A wavy ridge tells you more than a missing tile.</p>',
  })
  // While this date awaits approval, no further draft is written for the automation. Approving it
  // starts the next one.
  occurrences.add({
    program_id: weekly.id,
    topic: waiting.title,
    at: `${dateFromNow(1)} 09:00:00`,
    status: 'awaiting_approval',
    record_id: waiting.id,
  })

  registerSection('programs', ({ query }) => ({
    ...getSearchResultsPage(programs.all(), query, ({ name }) => name),
    occurrences: occurrences
      .all()
      .toSorted((one, other) => one.at.localeCompare(other.at))
      .map(({ id, topic, at, status }) => {
        // Stored times carry no zone, so they are read as site time before the conversion to UTC:
        // "2026-12-22 09:00:00" is sent as "2026-12-22 14:00".
        const utc = convertLocalTimeToDate(at.replace(' ', 'T'), SITE_ZONE).toISOString()
        return { id, topic, scheduled_for: utc.slice(0, 16).replace('T', ' '), status }
      }),
  }))
  registerAction<ProgramRequest>('program-create', (order) => {
    const { objective, start_at, end_at, cadence, topic_plan, content_policy } = order
    if (!objective?.trim() || !start_at || !end_at || !cadence || !topic_plan || !content_policy)
      throw refuse(422, 'Choose what to publish, and when.')
    // Text comparison works because ISO dates sort chronologically. Equal values pass, so an
    // automation can start and end on the same day.
    if (end_at < start_at) throw refuse(422, 'The end date can’t be before the start date.')
    // The name is the first 80 characters of the objective. Approval is required unless
    // `auto_publish` is exactly true.
    const program = programs.add({
      name: objective.slice(0, 80),
      kind: content_policy.kind,
      is_automatic: order.auto_publish === true,
      event: content_policy.event ?? null,
      authorization_expires_at: end_at,
      created_at: getCurrentSiteTime(),
    })
    addPlannedPublishingDates(program, {
      start_at,
      end_at,
      cadence,
      topic_plan,
      timezone: order.timezone ?? SITE_ZONE,
    })
    // Has to follow the planning above, because the job looks for the earliest planned date and
    // does nothing if there is none.
    startWritingNextDraft(program.id)
    return {}
  })
  registerAction<{ program_id: number }>('program-pause', ({ program_id }) => {
    // The writing job checks this status before it creates a draft. Dates that are already planned
    // stay in the calendar.
    programs.change(program_id, { status: 'paused' })
    return {}
  })
  registerAction<{ occurrence_id: number; scheduled_for: string; expected_updated_at: string }>(
    'program-reschedule',
    ({ occurrence_id, scheduled_for = '', expected_updated_at }) => {
      const existing = occurrences.get(occurrence_id)
      throwIfContentChanged(expected_updated_at, `version ${existing.version}`)
      // Once a draft is written, its record holds times calculated from the old date, so moving
      // the date alone would make the two disagree.
      if (existing.status !== 'planned') throw refuse(422, 'This is no longer scheduled.')
      // `scheduled_for` is taken as site time, without conversion and without seconds. The new
      // version makes a second request based on the old one fail.
      occurrences.change(existing.id, {
        at: `${scheduled_for.replace('T', ' ')}:00`,
        version: existing.version + 1,
      })
      return {}
    },
  )
  registerAction<{ occurrence_id: number; expected_hash: string }>(
    'program-approve',
    ({ occurrence_id, expected_hash }) => {
      const occurrence = occurrences.get(occurrence_id)
      const record = content.get(occurrence.record_id)
      // Makes sure that the user approves the text they have read, and not one that was edited in
      // the meantime.
      throwIfContentChanged(expected_hash, addContentHash(record).content_hash)
      // Both values have the same format and zone, so comparing them as text tells which is later.
      const isLater = occurrence.at > getCurrentSiteTime()
      occurrences.change(occurrence.id, { status: isLater ? 'scheduled' : 'published' })
      // A record approved ahead of its time remains a draft with a future `published_at`; one
      // whose time has come is published at once.
      content.change(record.id, {
        status: isLater ? 'draft' : 'published',
        published_at: occurrence.at,
      })
      startWritingNextDraft(occurrence.program_id)
      return { status: isLater ? 'scheduled' : 'verified' }
    },
  )

  registerSection('calendar', ({ query }) => {
    // A prefix such as "2026-12". Without it, the empty string matches every date, and the whole
    // calendar is returned.
    const month = query.get('month') ?? ''
    const planned = occurrences.all().map((occurrence) => {
      const { id, program_id, topic, at, status, record_id, version } = occurrence
      const { kind, name } = programs.get(program_id)
      return {
        id,
        resource: kind === 'event' ? 'events' : 'blog',
        kind,
        title: topic,
        calendar_date: at,
        status,
        program_name: name,
        occurrence_id: id,
        record_id,
        timezone: SITE_ZONE,
        updated_at: `version ${version}`,
      }
    })
    // Records that belong to an automation already appear through their dates, so they are left
    // out of `written` to avoid listing them twice.
    const own = new Set(planned.map(({ record_id }) => record_id))
    const written = content
      .all()
      .flatMap(({ id, kind, title, status, published_at, starts_at }) => {
        // Events are placed on the day they begin, articles on the day they are published. Pages
        // and records without a date are dropped.
        const calendar_date = kind === 'events' ? starts_at : published_at
        if (kind === 'pages' || !calendar_date || own.has(id)) return []
        const word = kind === 'events' ? 'event' : 'blog'
        return { id, resource: kind, kind: word, title, calendar_date, status, record_id: id }
      })
    return {
      items: [...planned, ...written].filter((date) => date.calendar_date.startsWith(month)),
      timezone: SITE_ZONE,
      programs: programs.all(),
      planning_horizon_days: HORIZON_DAYS,
    }
  })
  return drafts
}

/**
 * Published on "2026-12-22 09:00:00" with an offset of 14 days, a time of "18:00" and 90 minutes,
 * an event runs from "2027-01-05 18:00:00" to "2027-01-05 19:30:00".
 */
function getEventTimesAndVenue(
  { offset_days, time, duration_minutes, venue }: EventPlan,
  publishingTime: string,
) {
  const start = `${addDaysToIsoDate(publishingTime.slice(0, 10), offset_days)}T${time}`
  const formatDateTimeWithSeconds = (moment: string) => `${moment.replace('T', ' ')}:00`
  return {
    starts_at: formatDateTimeWithSeconds(start),
    ends_at: formatDateTimeWithSeconds(addMinutes(start, duration_minutes)),
    venue,
  }
}

/**
 * Translates the singular kinds of drafts and automations into the kinds under which content is
 * stored.
 */
const SECTIONS: Record<'page' | 'blog' | 'event', ContentKind> = {
  page: 'pages',
  blog: 'blog',
  event: 'events',
}
