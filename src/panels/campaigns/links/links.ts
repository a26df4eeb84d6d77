/*
 * Loads, creates and deletes the tracking links of a campaign through the Campaign API, and
 * unwraps the responses so that callers get plain links. Failed requests and unconfirmed writes
 * have separate messages.
 */
import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { id, list, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { campaignRequest } from '../campaigns.ts'
import { sendCreateRequest, sendDeleteRequest } from '../writeRequests.ts'

/**
 * `final_url` is the finished address as returned by the service; it isn't assembled here from the
 * draft's fields.
 */
const readLink = object({ id, label: text, final_url: text })
export type TrackingLink = Read<typeof readLink>

/**
 * The values of a new tracking link. The UTM fields are missing until the user edits them. If they
 * are emptied again, they are sent as empty strings.
 */
export interface LinkDraft {
  /**
   * The label and the destination are always present, but can be empty here; the form checks them
   * before saving.
   */
  label: string
  destination_url: string
  utm_source?: string
  utm_medium?: string
  utm_term?: string
  utm_content?: string
}

/**
 * Passing on the `signal` lets the caller cancel the request.
 */
export const loadTrackingLinks = (
  campaignId: number,
  signal: AbortSignal,
): Promise<TrackingLink[]> =>
  campaignRequest(path`/${campaignId}/utm-builders`, {
    signal,
    read: object({ builders: list(readLink) }),
    ...getDefaultErrorMessageOptions('Campaign UTM links could not be loaded.'),
  }).then(({ builders }) => builders)

/**
 * The response must contain the saved link, because the list takes its ID and `final_url` from
 * there.
 */
export const createTrackingLink = (campaignId: number, link: LinkDraft) =>
  sendCreateRequest(path`/${campaignId}/utm-builders`, {
    json: link,
    readConfirmation: object({ builder: readLink }),
    unconfirmedMessage: 'The Campaign API did not return the saved UTM link.',
    fallbackMessage: 'The UTM link could not be saved. Your entries have been kept.',
  }).then(({ builder }) => builder)

/**
 * Takes both IDs, because a link is addressed below its campaign.
 */
export const deleteTrackingLink = (campaignId: number, linkId: number) =>
  sendDeleteRequest(path`/${campaignId}/utm-builders/${linkId}`, {
    unconfirmedMessage: 'The Campaign API did not verify that the UTM link was removed.',
    fallbackMessage: 'The UTM link could not be removed.',
  })
