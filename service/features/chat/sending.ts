import { randomUUID } from 'node:crypto'
import type { Turn } from '../../assistant/answer.ts'
import { createAnswer } from '../../assistant/assistant.ts'
import { createRun, type Run } from '../../assistant/run.ts'
import { eventStream, SILENT_STREAM, type EventStream } from '../../world/stream.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import conversations from './conversations.ts'
import followups from './followups.ts'
import models from './models.ts'

/** Messages to the assistant, and its answers as a stream or in one piece. */
export default function chat(world: World) {
  const currentSession = world.use(session)
  const { threads, open, say } = world.use(conversations)
  const storedFiles = world.use(files)
  const additions = world.use(followups)
  const { labelOf } = world.use(models)
  /** Conversations that were created for a message, by the request ID of the message. */
  const prepared = new Map<string, number>()
  /**
   * By both IDs that the app gives a message: the one of its request and the one of its progress.
   */
  const runs = new Map<string, Run>()
  /** Request IDs that were already used, even if the message was rejected. */
  const taken = new Set<string>()

  const receive = (call: Call) => {
    const { turn_control, client_request_id = '', ...filing } = call.json<TurnControl>()
    if (turn_control === 'prepare') return { thread_id: prepare(client_request_id, filing) }
    if (turn_control === 'stop') return runs.get(client_request_id)?.stop()
    return send(readMessage(call))
  }
  world.on('POST /api/v2/chat/send', receive, { sharesId: true })

  world.on('GET /api/v2/chat/progress', ({ query }) => {
    const activities = runs.get(query.get('progress_id') ?? '')?.activities ?? []
    const after = Number(query.get('after'))
    const events = activities.filter(({ sequence }) => sequence > after)
    return { events, latest_sequence: activities.length }
  })

  function prepare(requestId: string, { message = '', folder_id, project_id }: Filing): number {
    const existingThreadId = prepared.get(requestId)
    if (existingThreadId) return existingThreadId
    const title = getSubject(message).trim().slice(0, 50) || 'New Chat'
    const { id } = threads.add({
      title,
      folder_id: Number(folder_id) || null,
      project_id: Number(project_id) || null,
    })
    prepared.set(requestId, id)
    return id
  }

  async function send({ text, requestId, progressId, threadId, ...sent }: Message) {
    if (taken.has(requestId)) throw refuse(409, { message: ALREADY_STARTED })
    taken.add(requestId)
    const attached = [
      ...sent.fileIds.map(storedFiles.get),
      ...sent.files.map((content) => storedFiles.add({ content, origin: 'uploads' })),
    ]
    if (!text.trim() && attached.length === 0) throw refuse(422, 'Write a message first.')
    const { id } = open(threadId || prepare(requestId, { message: text, ...sent.filing }))

    // A file that the text refers to counts as attached.
    const referred = [...text.matchAll(FILE)]
      .flatMap(([, file]) => storedFiles.find(file) ?? [])
      .filter((file) => !attached.includes(file))
    const thought = createAnswer({
      world,
      text: text.replace(FILE, '').trim(),
      threadId: id,
      quickAction: sent.quickAction,
      files: [...attached, ...referred],
      missingFiles: sent.missingFiles,
      isLocated: sent.isLocated,
      ...sent.context,
    })
    const answer = { ...thought, ...(await thought.read?.()) }
    if (answer.refusal) throw refuse(answer.refusal.status, answer.refusal.body)

    const tokens = attached.map((file) => `#FILE_ID:${file.id}#`)
    const message = [text, ...tokens].join('\n').trim()
    const author_id = currentSession.user.id
    say(id, { role: 'user', message, client_request_id: requestId, author_id })
    const run = createRun(answer, {
      requestId,
      model: { id: sent.model, label: labelOf(sent.model) },
      say: (reply) => say(id, reply),
      revise: (facts) => additions.revise(requestId, facts),
      job: world.job,
    })
    runs.set(requestId, run).set(progressId, run)
    if (sent.takesAdditions) additions.begin(requestId, id, run.stop)
    const play = async (stream: EventStream) => {
      const facts = await run.play(stream)
      const isComplete = facts?.db_message_id !== undefined
      additions.end(requestId, isComplete ? 'completed' : facts ? 'failed' : 'stopped')
      return facts
    }

    if (!answer.json)
      return eventStream(async (stream) => {
        if (!threadId) stream.send({ thread_id: id })
        await play(stream)
      })
    const tool_meta = await play(SILENT_STREAM)
    const ui_events = [...(answer.events ?? []), ...(answer.lastEvents ?? [])]
    return { response: answer.text, thread_id: id, tool_meta, ui_events, ...answer.json }
  }
}

const FILE = /#FILE_ID:(\d+)#/g

const ALREADY_STARTED =
  'This request already started. Reopen the conversation to recover its response.'

/** Finds the subject in the app's prepared requests, which all begin alike. */
const SUBJECTS = [
  /^create a new editable .+? my brief: ([^]+?)\.? keep text and layout editable/i,
  /\b(?:campaign|goal|task|template) (?:#?\d+,? )?["“](.+?)["”]/i,
  /\btemplate \d+ \((.+?)\)/i,
  /\bmy "(.+?)" campaign\b/i,
]

const getSubject = (message: string): string =>
  SUBJECTS.map((subject) => subject.exec(message)?.[1]).find(Boolean) ?? message

/** Where a new conversation is filed. Its first message determines the title. */
interface Filing {
  message?: string
  folder_id?: number | string
  project_id?: number | string
}

interface TurnControl extends Filing {
  turn_control: 'prepare' | 'stop'
  client_request_id: string
}

type Message = ReturnType<typeof readMessage>

function readMessage({ form, files }: Call) {
  const field = (name: string) => {
    const value = form.get(name)
    return typeof value === 'string' ? value : ''
  }
  return {
    text: field('message'),
    requestId: field('client_request_id') || randomUUID(),
    progressId: field('progress_id'),
    model: field('model') || 'balanced',
    quickAction: field('quick_action'),
    threadId: Number(field('thread_id')),
    filing: { folder_id: field('folder_id'), project_id: field('project_id') },
    fileIds: form.getAll('attachment_file_ids[]').map(Number),
    missingFiles: [...form].flatMap(([name, value]) =>
      name.startsWith('attachment_unavailable') && typeof value === 'string' ? [value] : [],
    ),
    files: files('attachments[]'),
    isLocated: field('device_location') !== '',
    context: readContext(field('panel_context')),
    takesAdditions: field('followup_mode') === '1',
  }
}

/** What the user has open, from the context that the app sends. */
function readContext(panelContext: string): Pick<Turn, 'navigationToken' | 'panel'> {
  try {
    const { navigation_token, panels = [] } = JSON.parse(panelContext) as Partial<PanelContext>
    return { navigationToken: navigation_token ?? '', panel: panels.at(-1)?.panel }
  } catch {
    return { navigationToken: '' }
  }
}

interface PanelContext {
  navigation_token: string
  panels: { panel: string }[]
}
