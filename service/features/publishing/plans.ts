/*
 * Runs recurring plans that write newsletters or articles and have them approved for publication.
 * A proposal returns a token, and starting it creates a program with one planned occurrence for
 * each topic. Occurrences are then written one at a time in jobs, from `planned` through
 * `preparing` to `awaiting_approval` or `scheduled`, or to `failed` if the website is gone.
 * Changes to programs go through the `programs` table, which also counts them for the app. Pausing
 * a program stops the chain of jobs, and resuming it starts the chain again.
 */
import { zonedDateKey } from '../../../src/lib/timeZones.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import blogPosts from '../blog/posts.ts'
import { createSampleArticleFields } from '../blog/sample.ts'
import blogSites from '../blog/sites.ts'
import marketing from '../home/marketing.ts'
import newsletterDrafts from '../newsletters/drafts.ts'
import type { Block } from '../newsletters/email.ts'
import mailingService from '../newsletters/mailing.ts'
import teamAccess from './access.ts'
import audiences from './audiences.ts'
import { isValidPublishingSchedule, getScheduledTimes, type Cadence } from './cadence.ts'
import { createSamplePublishingPrograms } from './samplePrograms.ts'

export type Channel = 'mailchimp' | 'wordpress'

/** A recurring plan for preparing and publishing newsletters or articles. */
export interface Program {
  id: number
  channel: Channel
  name: string
  status: 'active' | 'paused' | 'completed'
  objective: string
  approval_mode: 'standing' | 'approve_each'
  timezone: string
  cadence: Cadence
  list_id: number | null
  site_id: number | null
  thread_id: number | null
  /**
   * Until when the plan may run. After this time, it can't be resumed.
   */
  authorization_expires_at: string
  occurrences: Occurrence[]
  /**
   * Newest first, since new events are added at the front.
   */
  events: { id: number; title: string; created_at: string; message: string }[]
}

export interface Occurrence {
  id: number
  sequence_no: number
  topic: string
  topic_mode: string
  status: string
  /** Id of the article, if the plan publishes on a website and the article was already written. */
  post_id?: number | null
  /**
   * Id of the newsletter draft, if the plan publishes newsletters and the draft was already
   * written.
   */
  draft_id?: number | undefined
  scheduled_for: string
  input_request?: string
  error_message?: string
  provider_status?: string
  provider_verified_at?: string
  performance?: { open_rate: number; click_rate: number; unsubscribes: number }
}

interface ProgramRequest {
  channel: Channel
  site_id: number
  list_id: string
  brief: string
  timezone: string
  cadence: Cadence
  approval_mode: Program['approval_mode']
}

/**
 * Statuses of occurrences that are still to come. `failed` is not among them, but is in the list
 * below: it needs attention without being the next issue. `executing` is in neither.
 */
const PENDING_STATUSES = ['planned', 'preparing', 'needs_input', 'awaiting_approval', 'scheduled']
export const WAITING_STATUSES = ['needs_input', 'awaiting_approval', 'failed']

/**
 * How long the service takes to finish the sample newsletters and articles that are being published
 * at startup.
 */
const SAMPLE_MS = 60_000

/**
 * Endpoints for recurring newsletters and articles. To see an error message, use a brief that
 * contains "refuse".
 */
export default function publishingPlans(world: World) {
  const sites = world.use(blogSites)
  const lists = world.use(audiences)
  const newsletters = world.use(newsletterDrafts)
  const accessRules = world.use(teamAccess)
  /**
   * Number of changes to the publishing plans of each channel. The app compares it with the last
   * known number to find out whether to reload.
   */
  const changes = { mailchimp: 1, wordpress: 1 }
  // The records are only replaced through `change`, never modified in place, so objects that were
  // read earlier can be out of date.
  const programs = world.table<Program>({
    item: 'program',
    // Every save of a program raises the counter of its channel. Removing one doesn't go through
    // here, so the DELETE endpoint raises it itself.
    save(program) {
      changes[program.channel]++
      return program
    },
  })
  const sample = createSamplePublishingPrograms(
    sites.all()[0]?.id,
    lists.all(),
    newsletters.all(),
    world.nextId,
  )
  for (const program of sample) {
    const { id, occurrences } = programs.add(program)
    // Sample issues that are already being published have no user action left to complete them, so
    // a job does that after a minute.
    for (const issue of occurrences)
      if (issue.status === 'executing')
        world.job(SAMPLE_MS, () => changeProgramOccurrence(id, issue.id, { status: 'published' }))
  }

  const getChannelPrograms = (channel: string) =>
    programs.all().filter((it) => it.channel === channel)
  // Access to newsletters is given for the tool as a whole, while websites each have their own
  // permission.
  const canEditProgram = ({ channel, site_id: site }: Program) =>
    (channel === 'mailchimp'
      ? accessRules.getPermission('newsletters')
      : accessRules.getPermission('wordpress_site', site)) === 'work'
  // Functions that change a program on behalf of a user start with this. It refuses people who can
  // only view the program.
  const getEditableProgram = (id: unknown) => {
    const program = programs.get(id)
    if (canEditProgram(program)) return program
    throw refuse(403, 'Ask an administrator for Work access to make changes.')
  }

  // Leaves out the full lists of occurrences and events, which an overview doesn't need. The
  // detail endpoint adds them back next to the program.
  function toProgramResponse({
    occurrences,
    events: _events,
    channel: _channel,
    ...program
  }: Program) {
    // Takes the first match in the order of the list. New plans are created in the order of their
    // dates, so this is the earliest one.
    const next = occurrences.find(isOccurrenceUpcoming)
    return {
      ...program,
      list_name: lists.find(program.list_id)?.name,
      site_name: sites.find(program.site_id)?.site_name,
      next_occurrence: next && program.status !== 'completed' ? next : null,
      action_required_count: countWaitingOccurrences(occurrences),
    }
  }

  world.on('GET /api/marketing/:channel/programs', ({ params: { channel } }) => {
    const channelPrograms = getChannelPrograms(channel)
    const issues = channelPrograms.flatMap(({ occurrences }) => occurrences)
    // Programs are counted as `active` and `completed`, but the other two numbers count
    // occurrences. An issue whose date has passed no longer counts as scheduled, even if its
    // status still says so.
    return {
      programs: channelPrograms.map(toProgramResponse),
      summary: {
        active: countByStatus(channelPrograms, 'active'),
        needs_attention: countWaitingOccurrences(issues),
        scheduled: countByStatus(issues.filter(isOccurrenceUpcoming), 'scheduled'),
        completed: countByStatus(channelPrograms, 'completed'),
      },
      ...(channel === 'mailchimp'
        ? {
            has_local_drafts: newsletters.all().length > 0,
            provider: world.use(mailingService).getOverview(),
          }
        : { provider: getWebsitePostTotals(world) }),
    }
  })

  world.on('GET /api/marketing/:channel/programs/:id', ({ params }) => {
    const program = programs.get(params.id)
    const { list_name, site_name, ...rest } = toProgramResponse(program)
    const { occurrences, events } = program
    const destination = { list_name, site_name }
    // The names of the audience and the website move into `destination`, and `can_manage` tells
    // the app whether to offer changes.
    return {
      program: { ...rest, destination, can_manage: canEditProgram(program) },
      occurrences,
      events,
    }
  })

  // Pauses, resumes or ends a plan. Wrong input is refused with an error, but a plan that has run
  // out gives a result with the status `failed`, because the request itself was valid.
  function setProgramStatus(id: unknown, status: Program['status'] | undefined) {
    const program = getEditableProgram(id)
    // The keys of `STATUS_MESSAGES` are also the list of allowed statuses, so a new status needs a
    // message there.
    if (!status || !(status in STATUS_MESSAGES)) throw refuse(422, 'Choose a status.')
    if (status === 'active' && program.authorization_expires_at < dateTimeFromNow(0))
      return createToolResult('failed', 'This plan has ended. Set up a new schedule to continue.')
    const event = {
      id: world.nextId(),
      title: STATUS_MESSAGES[status].title,
      created_at: dateTimeFromNow(0),
      message: `**${program.name}**: ${STATUS_MESSAGES[status].text}`,
    }
    programs.change(program.id, { status, events: [event, ...program.events] })
    // Continues with the next planned topic after a plan was resumed. For the other statuses, the
    // function returns without doing anything.
    writeContentOfNextOccurrence(program.id)
    // An issue that is already being published isn't stopped when the plan ends. The result is
    // then `partial` and names that issue.
    const running = program.occurrences.find((issue) => issue.status === 'executing')
    return status === 'completed' && running
      ? createToolResult(
          'partial',
          `${STATUS_MESSAGES.completed.text} “${running.topic}” is already being published.`,
        )
      : createToolResult('completed', STATUS_MESSAGES[status].text)
  }
  world.on('POST /api/marketing/:channel/programs/:id/status', ({ params, json }) =>
    setProgramStatus(params.id, json<Pick<Program, 'status'>>().status),
  )

  /** Approves a newsletter or article, which is then published on its date. */
  function approveProgramOccurrence(programId: number, occurrenceId: unknown): Occurrence {
    const { name, occurrences, events } = getEditableProgram(programId)
    const issue = occurrences.find((it) => it.id === occurrenceId)
    // Covers an unknown id as well as an issue with another status, so a second approval of the
    // same issue is refused.
    if (issue?.status !== 'awaiting_approval') throw refuse(409, 'This isn’t waiting for approval.')
    // The text is stored apart from the plan, so the article or draft has to be approved along
    // with the occurrence.
    if (issue.post_id) world.use(blogPosts).change(issue.post_id, { status: 'approved' })
    if (issue.draft_id) newsletters.change(issue.draft_id, { status: 'approved' })
    // Builds a new object without `input_request`, since the question is settled once the issue is
    // approved. The stored issue stays unchanged until `change` below.
    const { input_request: _, ...approved } = { ...issue, status: 'scheduled' }
    const event = {
      id: world.nextId(),
      title: 'Issue approved',
      created_at: new Date().toISOString(),
      message: `**${issue.topic}** goes out with **${name}**.`,
    }
    // Comparing with `===` works because `issue` comes from this same list. The other occurrences
    // are kept as they are.
    programs.change(programId, {
      occurrences: occurrences.map((it) => (it === issue ? approved : it)),
      events: [event, ...events],
    })
    return approved
  }

  world.on('DELETE /api/marketing/editorial-plans/:id', ({ params }) => {
    const { id, status, channel } = getEditableProgram(params.id)
    // A plan has to be ended before it can be deleted, so an active or paused one can't disappear
    // by mistake.
    if (status !== 'completed') throw refuse(422, 'End this schedule first.')
    programs.remove(id)
    changes[channel]++
  })

  // An unknown or missing channel gives `plans-0`, which never changes.
  world.on('GET /api/marketing/editorial-plans/changes', ({ query }) => ({
    marker: `plans-${changes[query.get('channel') as Channel] ?? 0}`,
  }))

  // Proposals that haven't been started yet, by token. They keep the original request, so the app
  // only has to send the token and the chosen topics.
  const proposals = new Map<string, ProgramRequest & { ends: string }>()
  world.on('POST /api/marketing/editorial-plans/propose', ({ json }) => {
    const request = json<ProgramRequest>() as ProgramRequest
    // Spaces at the start and end don't count towards the ten characters.
    if (request.brief.trim().length < 10)
      throw refuse(422, 'Describe what you want in more detail.')
    // Checked before the plan is stored, because finding the dates for a weekday that doesn't
    // exist would never end.
    if (!isValidPublishingSchedule(request.cadence)) throw refuse(422, 'Choose a day and a time.')
    if (/refuse/i.test(request.brief))
      return {
        success: false,
        message: 'We couldn’t create a plan from this. Try a different description.',
      }
    // A plan may run for 180 days from the proposal, not from the moment it is started.
    const ends = dateTimeFromNow(180)
    const token = `plan-${world.nextId()}`
    proposals.set(token, { ...request, ends })
    // The app gets the end without fractions of a second and time zone: `2099-01-01T00:00:00Z`
    // becomes `2099-01-01 00:00:00`. The stored proposal keeps the full value, which is compared
    // with other times later.
    return {
      success: true,
      topics: TOPICS,
      token,
      authorization_expires_at: ends.slice(0, 19).replace('T', ' '),
    }
  })
  world.on('POST /api/marketing/editorial-plans/start', ({ json }) => {
    const { token = '', topics = [] } = json<{ token: string; topics: string[] }>()
    const request = proposals.get(token)
    if (!request) throw refuse(422, 'These topics are no longer available. Get new suggestions.')
    if (topics.length === 0) throw refuse(422, 'Choose a topic.')
    // A token works once, so sending the same request twice doesn't create two plans. Because this
    // comes after the check for topics, a request without topics leaves the proposal usable.
    proposals.delete(token)
    createPublishingProgram(request, topics)
  })

  /**
   * Starts a publishing plan. Its newsletters or articles are written one after the other, starting
   * immediately.
   */
  function createPublishingProgram(
    request: ProgramRequest & { ends: string },
    topics: readonly string[],
  ): Program {
    const { brief, ends, channel, cadence, timezone, approval_mode } = request
    // One date for each topic, in the same order.
    const moments = getScheduledTimes(cadence, timezone, topics.length)
    // The name is made of the first six words of the brief. An empty `list_id` becomes 0 and then
    // null, which is how a plan without an audience is stored.
    const { id } = programs.add({
      channel,
      name: brief.trim().split(/\s+/).slice(0, 6).join(' '),
      status: 'active',
      objective: brief,
      approval_mode,
      timezone,
      cadence,
      list_id: Number(request.list_id) || null,
      site_id: request.site_id || null,
      thread_id: null,
      authorization_expires_at: ends,
      occurrences: topics.map((topic, index) => ({
        id: world.nextId(),
        sequence_no: index + 1,
        topic,
        topic_mode: 'approved_topic',
        status: 'planned',
        scheduled_for: moments[index] ?? ends,
      })),
      events: [],
    })
    // The plan has to be stored before this, because the function looks it up by id.
    writeContentOfNextOccurrence(id)
    // Read again, so that the returned plan already shows its first topic as `preparing`.
    return programs.get(id)
  }

  // Starts writing the next planned topic if the plan is active and nothing else is being written.
  // It can be called at any time, as it does nothing otherwise.
  function writeContentOfNextOccurrence(programId: number) {
    const { status, occurrences } = programs.get(programId)
    const next = occurrences.find((it) => it.status === 'planned')
    // Prevents a second chain of jobs. If a plan is paused and resumed within the 8 seconds, the
    // first job is still waiting; it then finds the plan active, finishes its topic and continues
    // with the next.
    const isWriting = occurrences.some((it) => it.status === 'preparing')
    if (!next || isWriting || status !== 'active') return
    // Has to happen before the job is created, since this status is what tells later calls that a
    // topic is being written.
    changeProgramOccurrence(programId, next.id, { status: 'preparing' })
    world.job(8000, () => {
      // The plan may have changed while the job was waiting, so its current status decides. If it
      // isn't active anymore, the topic goes back to `planned` and can be written after the plan
      // resumes.
      const program = programs.get(programId)
      const isActive = program.status === 'active'
      changeProgramOccurrence(
        programId,
        next.id,
        isActive ? createDraftForOccurrence(program, next) : { status: 'planned' },
      )
      // Continues the chain. It ends when no planned topic is left or the plan isn't active.
      writeContentOfNextOccurrence(programId)
    })
  }

  /**
   * Writes a newsletter or article of a publishing plan, and returns the changed fields of its
   * occurrence. The user then has to approve the text, unless the plan approves everything in
   * advance.
   */
  function createDraftForOccurrence(
    program: Program,
    { topic, scheduled_for }: Occurrence,
  ): Partial<Occurrence> {
    const { channel, site_id, list_id, objective, approval_mode, timezone } = program
    const isPreapproved = approval_mode === 'standing'
    // The occurrence and its text have different words for the same state: `scheduled` goes with
    // `approved`, and `awaiting_approval` with `review`.
    const status = isPreapproved ? 'scheduled' : 'awaiting_approval'
    const state = isPreapproved ? 'approved' : 'review'
    if (channel === 'mailchimp') {
      const blocks: Block[] = [
        { kind: 'text', text: topic, isHeading: true },
        ...[LESSON, objective].map((text): Block => ({ kind: 'text', text })),
      ]
      const draft = newsletters.add({ subject: topic, list_id, status: state, blocks })
      return { status, draft_id: draft.id }
    }
    // Only this occurrence fails. It is no longer `planned`, so the plan moves on to the next
    // topic instead of trying this one again.
    if (!site_id || !sites.find(site_id))
      return { status: 'failed', error_message: 'This website is no longer connected.' }
    // Articles have a day instead of a moment, and it has to be the day in the time zone of the
    // plan. Cutting the date out of the UTC time would give the previous day for an early morning
    // in Tokyo.
    const { id: post_id } = world.use(blogPosts).add({
      site_id,
      topic,
      scheduled_date: zonedDateKey(new Date(scheduled_for), timezone),
      status: state,
      requires_review: !isPreapproved,
      ...createSampleArticleFields(topic, LESSON, objective),
    })
    return { status, post_id }
  }

  function changeProgramOccurrence(
    programId: number,
    occurrenceId: number,
    change: Partial<Occurrence>,
  ) {
    // Reads the current list rather than taking one from the caller. An older list would undo
    // changes that were made to other occurrences in the meantime.
    const { occurrences } = programs.get(programId)
    programs.change(programId, {
      occurrences: occurrences.map((it) => (it.id === occurrenceId ? { ...it, ...change } : it)),
    })
  }

  /**
   * After an article was published or cancelled, updates its status in the publishing plan that it
   * belongs to.
   */
  function setOccurrenceStatusByPost(postId: number, status: 'published' | 'cancelled') {
    // Articles don't know their plan, so all plans are searched. An article that wasn't written
    // for a plan matches nothing, and nothing changes.
    for (const { id, occurrences } of programs.all())
      for (const issue of occurrences)
        if (issue.post_id === postId) changeProgramOccurrence(id, issue.id, { status })
  }

  // Registered as a function, so the numbers are counted when they are requested and not at
  // startup.
  world.use(marketing).registerCounts('newsletters', () => {
    const channelPrograms = getChannelPrograms('mailchimp')
    return {
      active_programs: countByStatus(channelPrograms, 'active'),
      needs_attention: countWaitingOccurrences(
        channelPrograms.flatMap(({ occurrences }) => occurrences),
      ),
    }
  })
  // Includes the functions of the table, so other features can read programs directly. The status
  // and approval functions check the permission of the current user; `createProgram` and
  // `finishArticle` don't.
  return {
    ...programs,
    setStatus: setProgramStatus,
    approveIssue: approveProgramOccurrence,
    createProgram: createPublishingProgram,
    finishArticle: setOccurrenceStatusByPost,
  }
}

/**
 * Returns whether a newsletter or article still has to be published. If it is scheduled, this is
 * true until its date has passed.
 */
export const isOccurrenceUpcoming = ({ status, scheduled_for: time }: Occurrence) =>
  PENDING_STATUSES.includes(status) && (status !== 'scheduled' || Date.parse(time) > Date.now())

const countByStatus = (records: readonly { status: string }[], countedStatus: string) =>
  records.filter(({ status }) => status === countedStatus).length

const countWaitingOccurrences = (programOccurrences: readonly Occurrence[]) =>
  programOccurrences.filter(({ status }) => WAITING_STATUSES.includes(status)).length

/**
 * Has the same shape for success and failure, so callers have to look at `status` to tell them
 * apart.
 */
const createToolResult = (status: string, response: string) => ({
  tool_result: { status, legacy_response: { response } },
})

const STATUS_MESSAGES = {
  active: { title: 'Schedule resumed', text: 'It continues with the next date.' },
  paused: { title: 'Schedule paused', text: 'Nothing will be sent until you resume it.' },
  completed: { title: 'Schedule ended', text: 'Nothing more will be sent.' },
}

const LESSON = 'What we’ve learned on the roofs around the harbor.'

/**
 * The same suggestions are returned for each proposal, whatever its brief says.
 */
export const TOPICS = [
  'What your roof needs before the first frost',
  'Overflowing gutters: three causes and how to fix them',
  'How to read a roofing quote',
  'Storm damage: the first hour',
  'A day with our crew on Harbor Street',
  'When moss is a problem, and when it isn’t',
]

function getWebsitePostTotals(world: World) {
  const posts = world.use(blogPosts).all()
  // The times are compared as text. An article that wasn't published has null, which becomes an
  // empty text; that sorts before any date, so it isn't counted.
  const isRecentlyPublished = ({ published_at: time }: { published_at: string | null }) =>
    (time ?? '') > dateTimeFromNow(-30)
  // Counts the articles of all websites, including those that don't belong to a plan. Approved
  // articles are the ones reported as scheduled.
  return {
    connected_sites: world.use(blogSites).all().length,
    drafts: countByStatus(posts, 'review'),
    scheduled: countByStatus(posts, 'approved'),
    published_30d: posts.filter(isRecentlyPublished).length,
  }
}
