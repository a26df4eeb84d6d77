import { randomUUID } from 'node:crypto'
import type { Turn } from '../../assistant/answer.ts'
import { createAssistantAnswer } from '../../assistant/assistant.ts'
import { createAnswerRun, type AnswerRun } from '../../assistant/run.ts'
import { createEventStreamResponse, SILENT_STREAM, type EventStream } from '../../world/stream.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import conversations from './conversations.ts'
import followups from './followups.ts'
import models from './models.ts'

/**
 * Endpoints for sending messages to the assistant. They return its answers as a stream or in one
 * piece.
 */
export default function chat(world: World) {
  const currentSession = world.use(session)
  const { threads, getReadableThread, addMessage } = world.use(conversations)
  const storedFiles = world.use(files)
  const followUps = world.use(followups)
  const { getModelLabel } = world.use(models)
  /**
   * Conversations that were created before their first message was sent, by the request ID of that
   * message.
   */
  const preparedThreadIds = new Map<string, number>()
  /**
   * Answers that were sent or are being sent. Each is stored twice: by the request ID of its
   * message, and by the ID for polling its progress.
   */
  const runs = new Map<string, AnswerRun>()
  /** Request IDs that were already used, even if the message was rejected. */
  const usedRequestIds = new Set<string>()

  const handleChatTurnRequest = (call: Call) => {
    const { turn_control, client_request_id = '', ...filing } = call.json<TurnControl>()
    if (turn_control === 'prepare')
      return { thread_id: getOrCreateThread(client_request_id, filing) }
    if (turn_control === 'stop') return runs.get(client_request_id)?.stop()
    return sendMessage(parseChatMessageForm(call))
  }
  world.on('POST /api/v2/chat/send', handleChatTurnRequest, { sharesId: true })

  world.on('GET /api/v2/chat/progress', ({ query }) => {
    const activities = runs.get(query.get('progress_id') ?? '')?.activities ?? []
    const after = Number(query.get('after'))
    const events = activities.filter(({ sequence }) => sequence > after)
    return { events, latest_sequence: activities.length }
  })

  function getOrCreateThread(
    requestId: string,
    { message = '', folder_id, project_id }: Filing,
  ): number {
    const existingThreadId = preparedThreadIds.get(requestId)
    if (existingThreadId) return existingThreadId
    const title = getMessageSubject(message).trim().slice(0, 50) || 'New Chat'
    const { id } = threads.add({
      title,
      folder_id: Number(folder_id) || null,
      project_id: Number(project_id) || null,
    })
    preparedThreadIds.set(requestId, id)
    return id
  }

  async function sendMessage({ text, requestId, progressId, threadId, ...sent }: Message) {
    if (usedRequestIds.has(requestId)) throw refuse(409, { message: ALREADY_STARTED })
    usedRequestIds.add(requestId)
    const attachedFiles = [
      ...sent.fileIds.map(storedFiles.get),
      ...sent.files.map((content) => storedFiles.add({ content, origin: 'uploads' })),
    ]
    if (!text.trim() && attachedFiles.length === 0) throw refuse(422, 'Write a message first.')
    const { id } = getReadableThread(
      threadId || getOrCreateThread(requestId, { message: text, ...sent.filing }),
    )

    // A file that the text refers to counts as attached.
    const referencedFiles = [...text.matchAll(FILE)]
      .flatMap(([, file]) => storedFiles.find(file) ?? [])
      .filter((file) => !attachedFiles.includes(file))
    const assistantAnswer = createAssistantAnswer({
      world,
      text: text.replace(FILE, '').trim(),
      threadId: id,
      quickAction: sent.quickAction,
      files: [...attachedFiles, ...referencedFiles],
      missingFiles: sent.missingFiles,
      isLocated: sent.isLocated,
      ...sent.context,
    })
    const answer = { ...assistantAnswer, ...(await assistantAnswer.read?.()) }
    if (answer.refusal) throw refuse(answer.refusal.status, answer.refusal.body)

    const tokens = attachedFiles.map((file) => `#FILE_ID:${file.id}#`)
    const message = [text, ...tokens].join('\n').trim()
    const author_id = currentSession.user.id
    addMessage(id, { role: 'user', message, client_request_id: requestId, author_id })
    const run = createAnswerRun(answer, {
      requestId,
      model: { id: sent.model, label: getModelLabel(sent.model) },
      say: (reply) => addMessage(id, reply),
      revise: (facts) => followUps.revise(requestId, facts),
      job: world.job,
    })
    runs.set(requestId, run).set(progressId, run)
    if (sent.acceptsFollowUps) followUps.startRun(requestId, id, run.stop)
    const streamAnswerAndEndRun = async (stream: EventStream) => {
      const facts = await run.play(stream)
      const isComplete = facts?.db_message_id !== undefined
      followUps.endRun(requestId, isComplete ? 'completed' : facts ? 'failed' : 'stopped')
      return facts
    }

    if (!answer.json)
      return createEventStreamResponse(async (stream) => {
        if (!threadId) stream.send({ thread_id: id })
        await streamAnswerAndEndRun(stream)
      })
    const tool_meta = await streamAnswerAndEndRun(SILENT_STREAM)
    const ui_events = [...(answer.events ?? []), ...(answer.lastEvents ?? [])]
    return { response: answer.text, thread_id: id, tool_meta, ui_events, ...answer.json }
  }
}

const FILE = /#FILE_ID:(\d+)#/g

const ALREADY_STARTED =
  'This request already started. Reopen the conversation to recover its response.'

/**
 * Patterns that match the subject in requests that the app has prepared. The subject becomes the
 * title of a new conversation, because all of these requests begin with the same words.
 */
const SUBJECTS = [
  /^create a new editable .+? my brief: ([^]+?)\.? keep text and layout editable/i,
  /\b(?:campaign|goal|task|template) (?:#?\d+,? )?["“](.+?)["”]/i,
  /\btemplate \d+ \((.+?)\)/i,
  /\bmy "(.+?)" campaign\b/i,
]

const getMessageSubject = (message: string): string =>
  SUBJECTS.map((subject) => subject.exec(message)?.[1]).find(Boolean) ?? message

/** The folder or project of a new conversation, and the message that determines its title. */
interface Filing {
  message?: string
  folder_id?: number | string
  project_id?: number | string
}

interface TurnControl extends Filing {
  turn_control: 'prepare' | 'stop'
  client_request_id: string
}

type Message = ReturnType<typeof parseChatMessageForm>

function parseChatMessageForm({ form, files }: Call) {
  const getFormFieldText = (name: string) => {
    const value = form.get(name)
    return typeof value === 'string' ? value : ''
  }
  return {
    text: getFormFieldText('message'),
    requestId: getFormFieldText('client_request_id') || randomUUID(),
    progressId: getFormFieldText('progress_id'),
    model: getFormFieldText('model') || 'balanced',
    quickAction: getFormFieldText('quick_action'),
    threadId: Number(getFormFieldText('thread_id')),
    filing: {
      folder_id: getFormFieldText('folder_id'),
      project_id: getFormFieldText('project_id'),
    },
    fileIds: form.getAll('attachment_file_ids[]').map(Number),
    missingFiles: [...form].flatMap(([name, value]) =>
      name.startsWith('attachment_unavailable') && typeof value === 'string' ? [value] : [],
    ),
    files: files('attachments[]'),
    isLocated: getFormFieldText('device_location') !== '',
    context: parsePanelContext(getFormFieldText('panel_context')),
    acceptsFollowUps: getFormFieldText('followup_mode') === '1',
  }
}

/** Reads which panel the user has open, from the context that the app sends with a message. */
function parsePanelContext(panelContext: string): Pick<Turn, 'navigationToken' | 'panel'> {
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
