import { createHttpClient, isSuccessResponse } from '../../../lib/http.ts'
import { anyId, list, object, text, type Read, type Reader } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

const UNVERIFIED = 'The request could not be verified. Refresh before retrying.'

const request = createHttpClient({
  errorMessageSources: ['allFieldErrors', 'error', 'message'],
  fallbackMessage: UNVERIFIED,
})
const idempotentRequest = createIdempotentClient(request, 'request_id')

/** Rejects responses without `success`, which `isSuccessResponse` accepts. */
const readTrue: Reader<true | undefined> = (value) => (value === true ? true : undefined)

/**
 * Disconnects a WordPress site. This only removes what the service has stored, and doesn't change
 * the website itself.
 */
export const disconnectSite = (siteId: number | string) =>
  idempotentRequest.update(path`/admin/blog-manager/sites/${siteId}`, {
    method: 'DELETE',
    json: { confirm_disconnect: true },
    isSuccess: isSuccessResponse,
    read: object({ success: readTrue }),
  })

/** A request to the administrator of a hosted site. */
export type ConnectionRequest = Read<typeof readRequest>
const readRequest = object({
  id: anyId,
  kind: text,
  message: text,
  status: text,
  created_at: text,
})

export const REQUEST_KINDS = [
  { value: 'update_details', label: 'Update site details' },
  { value: 'disconnect', label: 'Disconnect my site' },
  { value: 'other', label: 'Other request' },
]

const getHostedSiteApiPath = (siteId: number, action: string) =>
  path`/api/website-manager/qv-sites/${siteId}/workspace/${action}`

export const loadConnectionRequests = (
  siteId: number,
  signal: AbortSignal,
): Promise<ConnectionRequest[]> =>
  request(getHostedSiteApiPath(siteId, 'connection'), {
    signal,
    read: object({ success: readTrue, data: object({ requests: list(readRequest) }) }),
  }).then(({ data }) => data.requests)

/** Sends a request to the site's administrator, and returns the ID of the request. */
export const sendConnectionRequest = (siteId: number, json: { kind: string; message: string }) =>
  idempotentRequest
    .create(getHostedSiteApiPath(siteId, 'connection-request'), {
      json,
      isSuccess: isSuccessResponse,
      read: object({ success: readTrue, data: object({ request_id: anyId }) }),
    })
    .then(({ data }) => data.request_id)
