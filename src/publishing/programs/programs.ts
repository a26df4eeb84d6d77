import { createClient, hasSucceeded, RequestError, withMessage } from '../../lib/http.ts'
import {
  anyId,
  toFields,
  flag,
  id,
  isFields,
  list,
  maybe,
  number,
  record,
  text,
  toText,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'

/** What is published on a schedule: newsletters, or articles for a website. */
export type PublishingChannel = 'mailchimp' | 'wordpress'

/** For all requests about published content. */
export const marketingFetchJson = createClient({
  errorSources: ['error'],
  fallback: (status) => `HTTP ${status}`,
  xhr: true,
})

/** A recurring plan, by which the service prepares and publishes newsletters or articles. */
export type PublishingProgram = Read<typeof readProgram>
const readProgram = record({
  id,
  name: text,
  status: text,
  objective: text,
  /** `standing` publishes without asking, `approve_each` asks each time. */
  approval_mode: text,
  timezone: text,
  cadence: record({ frequency: text, time: text }),
  /** Audience of a newsletter. */
  list_id: text,
  list_name: text,
  site_id: maybe(anyId),
  site_name: text,
  destination: record({ list_name: text, site_name: text }),
  can_manage: flag,
  /** The conversation in which the program was planned. */
  thread_id: (value: unknown) => value ?? null,
  authorization_expires_at: text,
  next_occurrence: maybe(record({ scheduled_for: text, status: text })),
  action_required_count: number,
})

export type ProgramOccurrence = Read<typeof readOccurrence>
const readOccurrence = record({
  id: anyId,
  sequence_no: number,
  topic: text,
  status: text,
  scheduled_for: text,
  topic_mode: text,
  /** What the service needs from the user before it can continue. */
  input_request: text,
  error_message: text,
  /** The article's status on the website. */
  provider_status: text,
  provider_verified_at: text,
  performance: maybe(record({ open_rate: number, click_rate: number, unsubscribes: number })),
})

/** A program with its planned issues and its activity. */
export type OpenProgram = Read<typeof readOpenProgram>
const readOpenProgram = record({
  program: readProgram,
  occurrences: list(readOccurrence),
  events: list(record({ id: anyId, title: text, created_at: text, message: text })),
})

/** Part of the response for a channel: `record({ ...PROGRAMS, provider: readDesk })`. */
export const PROGRAMS = {
  programs: list(readProgram),
  summary: record({
    active: number,
    needs_attention: number,
    scheduled: number,
    completed: number,
  }),
}

export const programsPath = (channel: PublishingChannel) => `/api/marketing/${channel}/programs`

/** Names for error messages, if the service gives no reason. */
const PROGRAM_NAMES = { mailchimp: 'newsletter program', wordpress: 'publishing program' }

export const loadProgram = (channel: PublishingChannel, programId: number, signal: AbortSignal) =>
  marketingFetchJson(`${programsPath(channel)}/${programId}`, {
    read: readOpenProgram,
    signal,
    fallback: `Could not load that ${PROGRAM_NAMES[channel]}.`,
  })

export type ProgramStatus = 'active' | 'paused' | 'completed'

const once = createIdempotentClient(marketingFetchJson)

/** Returns the service's message about the change. */
export async function changeProgram(
  channel: PublishingChannel,
  { id: programId, thread_id }: PublishingProgram,
  status: ProgramStatus,
): Promise<{ message: string; isPartial: boolean }> {
  try {
    const response = await once.set(`${programsPath(channel)}/${programId}/status`, {
      json: { status, thread_id },
      formatId: (uuid) => `${channel}-panel-${programId}-${status}-${uuid}`,
      isSuccess: hasSucceeded,
      fallback: `Could not update that ${PROGRAM_NAMES[channel]}.`,
    })
    return {
      message: getResponseText(response),
      isPartial: getToolResult(response)['status'] === 'partial',
    }
  } catch (failure) {
    const isRefused = failure instanceof RequestError && failure.kind === 'refused'
    throw isRefused ? withMessage(failure, getResponseText(failure.body) || CHANGE_FAILED) : failure
  }
}

const CHANGE_FAILED = 'This schedule could not be changed.'

const getToolResult = (body: unknown) => toFields(toFields(body)['tool_result'])

function getResponseText(body: unknown): string {
  const response = getToolResult(body)['legacy_response']
  return toText(isFields(response) ? response['response'] : response)
}

export const removeProgram = ({ id: programId }: PublishingProgram) =>
  marketingFetchJson(`/api/marketing/editorial-plans/${programId}`, {
    method: 'DELETE',
    fallback: 'Could not remove this schedule.',
  })
