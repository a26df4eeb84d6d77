import { RequestError } from '../../../lib/http.ts'
import { text, toObjectOrEmpty, type Fields } from '../../../lib/read.ts'
import { getVerifiedResultReader, isChangeAcceptedOrPartial } from '../operations.ts'
import {
  DONE_MESSAGE,
  getPagesApiPath,
  idempotentRequest,
  NEW_PLACEMENT,
  type SitePage,
} from './pages.ts'

export const NEW_CLONE = { source: null as SitePage | null, locations: '', ...NEW_PLACEMENT }
export type PageClone = typeof NEW_CLONE

/**
 * Result of copying a page: a message about the created copies, or a question that the user has to
 * answer first.
 */
type CloneResult = { message: string } | { question: string }

/**
 * Copies a page once for each location, and adapts the text of each copy. The layout of pages made
 * with a page builder can't be copied. With `allowsStandardLayout`, new pages with the same content
 * are written in the standard editor instead. Otherwise, the service asks whether to do that.
 */
export async function clonePage(
  siteId: number | string,
  { source, locations, menu_id, ...placement }: PageClone,
  { allowsStandardLayout }: { allowsStandardLayout: boolean },
): Promise<CloneResult> {
  const sourceId = source?.id ?? 0
  const json = {
    source_page_id: sourceId,
    locations: splitLocations(locations),
    ...placement,
    ...(menu_id && { menu_id }),
    allow_builder_fresh_page: allowsStandardLayout,
  }
  try {
    return await idempotentRequest.create(`${getPagesApiPath(siteId)}/${sourceId}/clone-localize`, {
      json,
      // If the source page has changed since it was last copied, copying it again is a new request,
      // and not a retry.
      identity: [json, source?.modified],
      isSuccess: (response) => isQuestion(response) || isChangeAcceptedOrPartial(response),
      read: (response) => readQuestion(response) ?? readCompletedClone(response),
      fallbackMessage: 'Page clone failed',
    })
  } catch (failure) {
    // The service can also send the question with an error status.
    const question = failure instanceof RequestError && readQuestion(failure.body)
    if (question) return question
    throw failure
  }
}

/**
 * Splits a comma-separated list and leaves out empty entries: "Harbor Town, , Dunmore" contains two
 * locations.
 */
export const splitLocations = (locations: string): string[] =>
  locations
    .split(',')
    .map((place) => place.trim())
    .filter(Boolean)

const isQuestion = (response: Fields) => response['requires_confirmation'] === true

function readQuestion(body: unknown): { question: string } | null {
  const response = toObjectOrEmpty(body)
  if (!isQuestion(response)) return null
  const question = text(response['response'])
  return {
    question: question || 'This source uses a builder. Confirm fresh standard-editor pages?',
  }
}

const readVerifiedResult = getVerifiedResultReader('Page clone failed')

function readCompletedClone(body: unknown): { message: string } {
  // Unless the response says otherwise, a successful HTTP status means success.
  const defaults = { success: true, status: 'succeeded' }
  const { response } = readVerifiedResult({ ...defaults, ...toObjectOrEmpty(body) })
  return { message: response || DONE_MESSAGE }
}
