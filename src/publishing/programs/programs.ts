import {
  createHttpClient,
  isSuccessResponse,
  RequestError,
  replaceErrorMessage,
} from '../../lib/http.ts'
import {
  anyId,
  toObjectOrEmpty,
  flag,
  id,
  isObjectWithFields,
  list,
  optional,
  number,
  object,
  text,
  toTextOrEmpty,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'

/** Where content is published: newsletters through Mailchimp, or articles on a WordPress site. */
export type PublishingChannel = 'mailchimp' | 'wordpress'

/** HTTP client for newsletters, articles and programs, which are recurring publishing plans. */
export const marketingFetchJson = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
  sendsXhrHeader: true,
})

/** Recurring plan. The service prepares and publishes newsletters or articles on its schedule. */
export type PublishingProgram = Read<typeof readProgram>
const readProgram = object({
  id,
  name: text,
  status: text,
  objective: text,
  /** `standing` publishes without asking the user, and `approve_each` asks before each issue. */
  approval_mode: text,
  timezone: text,
  cadence: object({ frequency: text, time: text }),
  /** Id of the newsletter's audience. */
  list_id: text,
  list_name: text,
  site_id: optional(anyId),
  site_name: text,
  destination: object({ list_name: text, site_name: text }),
  can_manage: flag,
  /** The conversation in which the program was planned. */
  thread_id: (value: unknown) => value ?? null,
  authorization_expires_at: text,
  next_occurrence: optional(object({ scheduled_for: text, status: text })),
  action_required_count: number,
})

export type ProgramOccurrence = Read<typeof readOccurrence>
const readOccurrence = object({
  id: anyId,
  sequence_no: number,
  topic: text,
  status: text,
  scheduled_for: text,
  topic_mode: text,
  /** Question that the user has to answer before the service can continue. */
  input_request: text,
  error_message: text,
  /** Status of the article on the website. */
  provider_status: text,
  provider_verified_at: text,
  performance: optional(object({ open_rate: number, click_rate: number, unsubscribes: number })),
})

/** A program with its planned issues and its activity. */
export type OpenProgram = Read<typeof readOpenProgram>
const readOpenProgram = object({
  program: readProgram,
  occurrences: list(readOccurrence),
  events: list(object({ id: anyId, title: text, created_at: text, message: text })),
})

/**
 * Fields that the response with all newsletter programs and the one with all article programs have
 * in common. Add them with `object({ ...PROGRAM_LIST_FIELDS, … })`.
 */
export const PROGRAM_LIST_FIELDS = {
  programs: list(readProgram),
  summary: object({
    active: number,
    needs_attention: number,
    scheduled: number,
    completed: number,
  }),
}

export const getProgramsApiPath = (channel: PublishingChannel) =>
  `/api/marketing/${channel}/programs`

/** What to call a program in error messages if the service doesn't send a message. */
const PROGRAM_NAMES = { mailchimp: 'newsletter program', wordpress: 'publishing program' }

export const loadPublishingProgram = (
  channel: PublishingChannel,
  programId: number,
  signal: AbortSignal,
) =>
  marketingFetchJson(`${getProgramsApiPath(channel)}/${programId}`, {
    read: readOpenProgram,
    signal,
    fallbackMessage: `Could not load that ${PROGRAM_NAMES[channel]}.`,
  })

export type ProgramStatus = 'active' | 'paused' | 'completed'

const idempotentRequest = createIdempotentClient(marketingFetchJson)

/** Changes the status of a program. Returns the service's message about the result. */
export async function changeProgramStatus(
  channel: PublishingChannel,
  { id: programId, thread_id }: PublishingProgram,
  status: ProgramStatus,
): Promise<{ message: string; isPartial: boolean }> {
  try {
    const response = await idempotentRequest.update(
      `${getProgramsApiPath(channel)}/${programId}/status`,
      {
        json: { status, thread_id },
        formatId: (uuid) => `${channel}-panel-${programId}-${status}-${uuid}`,
        isSuccess: isSuccessResponse,
        fallbackMessage: `Could not update that ${PROGRAM_NAMES[channel]}.`,
      },
    )
    return {
      message: getToolResponseText(response),
      isPartial: getToolResult(response)['status'] === 'partial',
    }
  } catch (failure) {
    const isRefused = failure instanceof RequestError && failure.kind === 'refused'
    throw isRefused
      ? replaceErrorMessage(failure, getToolResponseText(failure.body) || CHANGE_FAILED)
      : failure
  }
}

const CHANGE_FAILED = 'This schedule could not be changed.'

// The response has the format of the assistant's tools.
const getToolResult = (body: unknown) => toObjectOrEmpty(toObjectOrEmpty(body)['tool_result'])

function getToolResponseText(body: unknown): string {
  const response = getToolResult(body)['legacy_response']
  return toTextOrEmpty(isObjectWithFields(response) ? response['response'] : response)
}

export const deletePublishingProgram = ({ id: programId }: PublishingProgram) =>
  marketingFetchJson(`/api/marketing/editorial-plans/${programId}`, {
    method: 'DELETE',
    fallbackMessage: 'Could not remove this schedule.',
  })
