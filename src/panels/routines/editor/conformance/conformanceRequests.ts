import { isRateLimitError, RequestError } from '../../../../lib/http.ts'
import { pollUntilDone } from '../../../../lib/retryTemporaryFailures.ts'
import { isObjectWithFields, list, number, object, textId } from '../../../../lib/read.ts'
import { createRetryIdStore, isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { request } from '../../request.ts'
import type { ComparedDocument, RoutineEditForm } from '../form.ts'
import { buildTriggerConfig } from '../schedule/schedule.ts'
import { QUEUED_BUILD, readConformanceBuild, type ConformanceBuild } from './conformanceProgress.ts'

/*
 * Requests that create a routine for comparing documents. The service calls such a comparison
 * "conformance". There are two steps. Both send the same request, which starts a background job of
 * the service, called a build:
 * 1. `loadConformancePlan`: the service reads the documents, and returns a plan for comparing them.
 * 2. `startConformanceRoutine`: after the user has confirmed the plan, the service creates the
 *    routine.
 */

export interface ConformanceRequest {
  documents: readonly ComparedDocument[]
  options: Readonly<Record<string, unknown>>
}

/**
 * What the service will read for a comparison: the number of documents, pages and sections, and the
 * estimated time in minutes.
 */
export interface ConformancePlan {
  documents: number
  pages: number
  sections: number
  minutes: number
}

/**
 * The ID of the request, which both steps and all retries send, so that the service doesn't create
 * the routine twice. It is released when the routine was created, or when planning has failed for
 * good. The same settings then count as a new request.
 */
const requestIds = createRetryIdStore()
const REQUEST_NAME = 'comparison'

export function createConformanceRequest(form: RoutineEditForm): ConformanceRequest {
  const isScheduled = form.trigger_type === 'schedule'
  const documents = form.compare_docs.map(({ file_id, name, role }) => ({ file_id, name, role }))
  const options = {
    name: form.name.trim(),
    tool_keys: form.compare_allowed_tools,
    synthesis_model: form.preferred_model,
    export_format: form.compare_export_format,
    review_depth: form.compare_review_depth,
    status: form.status === 'active' ? 'active' : 'draft',
    user_instructions: form.compare_user_instructions.trim() || form.description.trim(),
    trigger_type: isScheduled ? 'schedule' : 'manual',
    trigger_cron: isScheduled ? form.schedule_cron : null,
    trigger_config: isScheduled ? buildTriggerConfig(form) : {},
  }
  const _client_request_id = requestIds.getId(REQUEST_NAME, { documents, options })
  return { documents, options: { _client_request_id, ...options } }
}

/** Waits until the service has read the documents, which can take minutes, and returns its plan. */
export async function loadConformancePlan(
  conformanceRequest: ConformanceRequest,
  onProgress: (build: ConformanceBuild) => void,
  signal: AbortSignal,
): Promise<ConformancePlan> {
  try {
    const buildId = await startBuild('/conformance/preview', conformanceRequest)
    return readConformancePlan(await waitForBuildResult(buildId, onProgress, signal))
  } catch (failure) {
    // If the service may still complete this request, a retry has to send the same ID.
    const mustRetryWithSameId =
      failure instanceof RequestError &&
      (isRequestOutcomeUnknown(failure) || isRateLimitError(failure))
    if (!mustRetryWithSameId) requestIds.release(REQUEST_NAME)
    throw failure
  }
}

/** Creates the routine. The service then prepares it in the background. */
export async function startConformanceRoutine(
  conformanceRequest: ConformanceRequest,
): Promise<void> {
  await startBuild('/conformance', conformanceRequest)
  requestIds.release(REQUEST_NAME)
}

/** Returns the ID of the build. */
async function startBuild(
  address: string,
  conformanceRequest: ConformanceRequest,
): Promise<string> {
  const { build_id } = await request(address, {
    method: 'POST',
    json: conformanceRequest,
    fallbackMessage: (status) => `Could not start the document review (HTTP ${status}).`,
    isSuccess: (response) => response['success'] !== false && Boolean(response['build_id']),
    read: object({ build_id: textId }),
  })
  return build_id
}

const TIMEOUT_MS = 1_800_000
const POLL_MS = 3000

async function waitForBuildResult(
  build_id: string,
  onProgress: (build: ConformanceBuild) => void,
  signal: AbortSignal,
): Promise<unknown> {
  const deadline = Date.now() + TIMEOUT_MS
  let latestBuild: ConformanceBuild = { ...QUEUED_BUILD, build_id }
  onProgress(latestBuild)
  const updateProgressAndCheckIfDone = async () => {
    latestBuild = await loadBuild(build_id, signal)
    onProgress(latestBuild)
    return checkIfBuildIsDone(latestBuild, deadline)
  }
  await pollUntilDone(updateProgressAndCheckIfDone, POLL_MS, signal)
  return latestBuild.result
}

const loadBuild = (build_id: string, signal: AbortSignal): Promise<ConformanceBuild> =>
  request(path`/conformance/build/${build_id}`, {
    signal,
    isSuccess: ({ success }) => success !== false,
    fallbackMessage: (status) => `Could not check document-review progress (HTTP ${status}).`,
    read: readConformanceBuild,
  })

/** Throws an error if the build has failed or takes too long. */
function checkIfBuildIsDone({ state, message }: ConformanceBuild, deadline: number): boolean {
  if (state === 'done') return true
  if (state === 'failed') throw new Error(message || 'The document review could not be prepared.')
  if (Date.now() > deadline)
    throw new Error(
      'This is taking longer than expected. No routine was claimed as created. Please try again or contact support.',
    )
  return false
}

const readResult = object({
  documents: list(object({ pages: number, sections: number })),
  estimated_minutes: number,
})

export function readConformancePlan(result: unknown): ConformancePlan {
  if (!isObjectWithFields(result))
    throw new Error(
      'The document-review build completed without a usable result. Please try again.',
    )
  const { documents, estimated_minutes: minutes } = readResult(result)
  if (documents.length < 2)
    throw new Error(
      'The document-review preview completed without its document plan. Please try again.',
    )
  const sum = (counts: number[]) => counts.reduce((total, count) => total + count, 0)
  return {
    documents: documents.length,
    pages: sum(documents.map(({ pages }) => pages)),
    sections: sum(documents.map(({ sections }) => Math.max(1, sections))),
    minutes,
  }
}
