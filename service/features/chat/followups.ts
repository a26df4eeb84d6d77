/*
 * Keeps the additions to each request in a map of runs, by run id. A run begins with `startRun`,
 * collects items through the POST endpoint and ends with `endRun`. `revise` has to come before
 * `endRun`, because it works on open items and `endRun` puts those that are left on hold. The
 * rewritten answer stays on the run until `addRewrittenAnswer` attaches it to the matching message
 * of the history.
 */
import type {
  FollowupDisplay,
  FollowupItem,
  FollowupRun,
  HistoryMessage,
} from '../../../src/chat/engine/records.ts'
import { refuse, type World } from '../../world/world.ts'

interface Run extends Omit<FollowupRun, 'items'> {
  items: FollowupItem[]
  stop: () => void
  /** The answer after it was rewritten to include the follow-ups. */
  display: FollowupDisplay | null
}

const MAX_LENGTH = 5000
/**
 * An item under consideration can't be edited, though it is still open and can go into the answer.
 * Deferred and held items stay editable after their run has ended.
 */
const EDITABLE_STATUSES = ['pending', 'deferred', 'held']

/**
 * Follow-ups are details that the user adds while the assistant is still working on a request. One
 * that begins with "also" counts as a separate request, so the answer doesn't include it.
 */
export default function followups(world: World) {
  const runs = new Map<string, Run>()

  const getFollowupRun = (id: unknown): Run => {
    const run = runs.get(String(id))
    if (!run) throw refuse(404, { message: 'You can’t add to this request.' })
    return run
  }
  // Leaves out `stop`, a function with no JSON form, and `display`, which travels with the history
  // message instead.
  const filterFollowupRuns = (isWanted: (run: Run) => boolean) =>
    [...runs.values()].filter(isWanted).map(({ stop: _stop, display: _display, ...run }) => run)

  world.on('GET /api/chat/followups', ({ query }) => {
    const [thread, id] = [query.get('thread_id'), query.get('run_id')]
    return {
      enabled: true,
      runs: filterFollowupRuns(({ thread_id, run_id, status }) => {
        // A thread id takes precedence over a run id, and without either only the running ones are
        // listed.
        if (thread) return thread_id === Number(thread)
        return id ? run_id === id : status === 'running'
      }),
    }
  })

  world.on('POST /api/chat/followups', ({ json }) => {
    const { run_id, client_id, text = '' } = json<{ run_id: string } & FollowupItem>()
    const run = getFollowupRun(run_id)
    if (!client_id) throw refuse(422, { message: 'Send the id of the addition.' })
    // Sending the same `client_id` again adds nothing and still returns the run, so a client can
    // repeat a request whose response got lost. This test precedes the status check, so the repeat
    // also succeeds once the run has finished.
    if (!run.items.some((item) => item.client_id === client_id)) {
      if (run.status !== 'running')
        throw refuse(409, { message: 'This request has just finished. Send it as a new message.' })
      const item = {
        ...createFollowupItem(world.nextId()),
        client_id,
        text: requireValidFollowupText(text),
      }
      run.items.push(item)
      // The job holds the same object as the run, so its change shows in later listings. An item
      // that was removed, applied, deferred or held in the meantime keeps that status.
      world.job(1500, () => {
        if (item.status === 'pending') item.status = 'considering'
      })
    }
    return { runs: filterFollowupRuns((other) => other === run) }
  })

  world.on('PATCH /api/chat/followups', ({ json }) => {
    const { run_id, id, revision, text, remove } = json<Change>()
    const item = getFollowupRun(run_id).items.find((each) => each.id === id)
    if (!item || item.status === 'removed')
      throw refuse(404, { message: 'This addition no longer exists.' })
    if (!EDITABLE_STATUSES.includes(item.status))
      throw refuse(409, { message: 'This addition is already being used.' })
    // Every edit raises the revision. If two clients hold revision 1 and one of them saves, the
    // item moves to 2 and the other is refused instead of overwriting the change.
    if (item.revision !== revision)
      throw refuse(409, {
        message: 'This addition has changed since you opened it. Check it again.',
      })
    // A removed item stays in the array, so its `client_id` remains taken and a repeated POST
    // can't bring it back.
    if (remove) item.status = 'removed'
    else item.text = requireValidFollowupText(text)
    item.revision += 1
    return {}
  })

  world.on('POST /api/chat/followups/stop', ({ json }) => getFollowupRun(json()['run_id']).stop())

  return {
    startRun(run_id: string, thread_id: number, stop: () => void) {
      const run = { run_id, thread_id, status: 'running', phase: 'working', items: [] }
      runs.set(run_id, { ...run, stop, display: null })
    },

    /**
     * Rewrites an answer to include the user's follow-ups. Returns null if there are none to
     * include.
     */
    revise(runId: string, answer: { id: number; text: string }): FollowupDisplay | null {
      const openItems = runs.get(runId)?.items.filter(isOpen) ?? []
      const details = openItems.filter(({ text }) => !/^also\b/i.test(text))
      // Runs before the early return below, so items are deferred even if nothing is left to
      // include. “Also call Tom” becomes deferred, while “Use slate gray” becomes applied.
      for (const item of openItems) item.status = details.includes(item) ? 'applied' : 'deferred'
      const run = runs.get(runId)
      if (!run || details.length === 0) return null
      const includedTexts = details.map(({ text }) => `- ${text}`).join('\n')
      run.display = {
        run_id: runId,
        item_ids: details.map(({ id }) => id),
        response: `${answer.text}\n\nI included what you added:\n\n${includedTexts}`,
        assistant_id: answer.id,
      }
      return run.display
    },

    endRun(runId: string, status: 'completed' | 'stopped' | 'failed') {
      const run = runs.get(runId)
      if (!run) return
      Object.assign(run, { status, phase: 'ended' })
      // Items that `revise` has settled are no longer open and keep their status. The others, such
      // as those of a stopped run, are held.
      for (const item of run.items.filter(isOpen)) item.status = 'held'
    },

    getThreadRuns: (threadId: number) =>
      filterFollowupRuns(({ thread_id }) => thread_id === threadId),

    /** Returns a message of the history together with its rewritten answer, if there is one. */
    addRewrittenAnswer<Message extends HistoryMessage>(message: Message): Message {
      // Finds the run by the request id of the message, so `startRun` must have received that same
      // id as its `run_id`.
      const run = message.role === 'assistant' && runs.get(message.client_request_id ?? '')
      return run && run.items.length > 0 ? { ...message, followup_display: run.display } : message
    },
  }
}

interface Change extends FollowupItem {
  run_id: string
  remove: boolean
}

const createFollowupItem = (id: number) => ({
  id,
  status: 'pending',
  revision: 1,
  created_at: new Date().toISOString(),
  received_at_ms: Date.now(),
})

const isOpen = ({ status }: FollowupItem) => status === 'pending' || status === 'considering'

/**
 * Spaces around the text count toward the limit and stay in the result; trimming serves only to
 * detect blank text.
 */
function requireValidFollowupText(text = ''): string {
  if (!text.trim()) throw refuse(422, { message: 'Write what you want to add.' })
  if (text.length > MAX_LENGTH)
    throw refuse(422, { message: `Keep each addition under ${MAX_LENGTH} characters.` })
  return text
}
