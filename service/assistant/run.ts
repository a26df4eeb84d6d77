import type { HistoryMessage, ToolMeta } from '../../src/chat/engine/records.ts'
import { pause, type EventStream } from '../world/stream.ts'
import { createAssistantActivity, createWorkHistory, type Activity } from './activity.ts'
import type { Answer } from './answer.ts'

/**
 * An answer that is being sent. It continues if the client disconnects. Only `stop` ends it early.
 */
export interface AnswerRun {
  readonly activities: readonly Activity[]
  /** Returns metadata about the finished answer, or null if it was stopped. */
  play(stream: EventStream): Promise<ToolMeta | null>
  stop(): void
}

interface Context {
  requestId: string
  model: { id: string; label: string }
  /** Adds a message to the conversation. */
  say(message: Omit<HistoryMessage, 'id'>): { id: number }
  /**
   * Adds the details from the user's follow-ups to the finished answer. Returns the fields of the
   * event that updates the answer in the app, or null if there is nothing to add.
   */
  revise(answer: { id: number; text: string }): object | null
  /** Runs a function in the background after `ms` milliseconds. */
  job(ms: number, done: () => void): unknown
}

export function createAnswerRun(
  answer: Answer,
  { requestId, model, say, revise, job }: Context,
): AnswerRun {
  const startedAt = Date.now()
  const activities: Activity[] = []
  let written = ''
  let stop = () => {}
  const stopped = new Promise<'stopped'>((resolve) => {
    stop = () => resolve('stopped')
  })
  const waitOrThrowIfStopped = async (ms: number) => {
    if ((await Promise.race([pause(ms), stopped])) === 'stopped') throw new Stopped()
  }

  async function simulateWorkAndSendProgress(stream: EventStream) {
    // Start the simulated work before sending the status messages, because a test may finish the
    // work as soon as it sees a message.
    const result = answer.takesMs ? simulateWork(answer.takesMs) : null
    for (const status of answer.steps ?? []) {
      const step = createAssistantActivity(status, requestId, activities.length + 1)
      activities.push(step)
      stream.send({ type: 'agent_status', ...step })
      await waitOrThrowIfStopped(answer.stepMs ?? 300)
    }
    answer.events?.forEach(stream.send)
    if ((await result) === 'stopped') throw new Stopped()
  }

  async function sendAnswerText(stream: EventStream) {
    for (const chunk of answer.pieces ?? splitIntoChunks(answer.text)) {
      stream.send({ content: chunk })
      written += chunk
      await waitOrThrowIfStopped(answer.everyMs ?? 25)
    }
    if (answer.end === 'never') {
      await stopped
      throw new Stopped()
    }
  }

  const simulateWork = (ms: number) =>
    Promise.race([stopped, new Promise<void>((done) => void job(ms, done))])

  function storeAnswer(text: string): ToolMeta {
    if (!text) return {}
    const served = {
      requested_model: model.id,
      served_by_model: model.id,
      served_by_model_display: model.label,
    }
    const steps = activities.map(({ status }) => status)
    const { id } = say({
      role: 'assistant',
      message: text,
      client_request_id: requestId,
      work_history: createWorkHistory(steps, startedAt, Date.now()),
      ...served,
      ...answer.stored,
    })
    return { db_message_id: id, ...served, ...answer.meta }
  }

  function storeAnswerAndEndStream(stream: EventStream): ToolMeta {
    if (answer.end === 'lost') return {}
    const facts = storeAnswer(answer.text)
    if (answer.end === 'reset') stream.destroy()
    if (answer.end) return facts
    if (written) stream.send({ type: 'tool_meta', tool_meta: facts })
    const revised = revise({ id: Number(facts.db_message_id), text: answer.text })
    if (revised) stream.send({ type: 'active_followup_applied', ...revised })
    answer.lastEvents?.forEach(stream.send)
    stream.send('[DONE]')
    return facts
  }

  return {
    activities,
    stop,
    async play(stream) {
      try {
        await simulateWorkAndSendProgress(stream)
        await sendAnswerText(stream)
        const { later } = answer
        if (later) job(later.afterMs, () => say(later.message))
        return storeAnswerAndEndStream(stream)
      } catch (error) {
        if (!(error instanceof Stopped)) throw error
        storeAnswer(written)
        return null
      }
    },
  }
}

class Stopped extends Error {}

/** Splits a text into about 24 parts of whole words. */
function splitIntoChunks(text: string): string[] {
  const words = text.match(/\S+\s*|\s+/g) ?? []
  const size = Math.ceil(words.length / 24)
  return words.flatMap((_, index) =>
    index % size === 0 ? [words.slice(index, index + size).join('')] : [],
  )
}
