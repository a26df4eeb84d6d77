import { isSuccessResponse } from '../../../lib/http.ts'
import { toObjectOrEmpty, id, parseNumericId, object, toTextOrEmpty } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readCampaign, campaignRequest } from '../campaigns.ts'

/**
 * An assistant response that the service has stored. Before that, it has no ID and can't be saved
 * to a campaign.
 */
export interface Answer {
  thread: number
  message: number
  content: string
}

export const SAVE_TYPES = [
  { value: 'complete_brief', label: 'Save as Complete Brief (auto-split)' },
  { value: 'general', label: 'General' },
  { value: 'headline', label: 'Headline' },
  { value: 'description', label: 'Description' },
  { value: 'ad_copy', label: 'Ad Copy' },
  { value: 'keyword', label: 'Keywords' },
  { value: 'negative_keyword', label: 'Negative Keywords' },
  { value: 'audience', label: 'Audience' },
  { value: 'image_prompt', label: 'Image Prompt' },
  { value: 'landing_page_note', label: 'Landing Page Notes' },
  { value: 'competitor_note', label: 'Competitor Notes' },
] as const
export type SaveType = (typeof SAVE_TYPES)[number]['value']

/**
 * Result of saving a response to a campaign: the number of saved texts, and a message for the user.
 */
export interface SaveResult {
  count: number
  text: string
}

const idempotentRequest = createIdempotentClient(campaignRequest)

const COMMON_OPTIONS = {
  formatId: (uuid: string) => `campaign-panel-${uuid}`,
  isSuccess: isSuccessResponse,
}

export const createCampaignForAnswer = (answer: Answer, name: string) =>
  idempotentRequest
    .create('', {
      ...COMMON_OPTIONS,
      json: { name: name.trim() },
      // Include the assistant's response in the request's identity, because creating a campaign of
      // the same name for another response is a new request, not a retry.
      identity: [answer.thread, answer.message, name.trim()],
      read: object({ campaign: readCampaign }),
      unreadable: 'The campaign was not returned after creation.',
    })
    .then(({ campaign }) => campaign)

const getAnswerSourceFields = ({ thread, message, content }: Answer) => ({
  content,
  source_thread_id: thread,
  source_message_id: message,
})

export function saveAnswerToCampaign(
  campaignId: number,
  answer: Answer,
  type: SaveType,
): Promise<SaveResult> {
  if (type === 'complete_brief')
    return idempotentRequest.create(path`/${campaignId}/parse-assets`, {
      ...COMMON_OPTIONS,
      json: getAnswerSourceFields(answer),
      read: createSavedPartsReader(answer),
      unreadable: 'The Campaign API did not return verified provenance for the selected message.',
    })
  return idempotentRequest.create(path`/${campaignId}/assets`, {
    ...COMMON_OPTIONS,
    json: { type, ...getAnswerSourceFields(answer) },
    read: createSavedAssetReader(answer),
    unreadable: 'The Campaign API did not return a verified asset bound to the selected message.',
  })
}

/**
 * Creates a function that reads the service's response after an assistant's answer was split into
 * parts and saved to a campaign. The function returns undefined if the response belongs to another
 * answer.
 */
export const createSavedPartsReader =
  ({ message }: Answer) =>
  (body: unknown): SaveResult | undefined => {
    const fields = toObjectOrEmpty(body)
    const isForThisAnswer =
      Number(fields['source_message_id']) === message &&
      isSha256Hex(fields['source_content_sha256'])
    // `parseNumericId` only accepts positive integers, so the request fails if nothing was saved.
    const count = parseNumericId(fields['saved'])
    if (!isForThisAnswer || count === null) return undefined
    const rejected = parseNumericId(fields['rejected_items']) ?? 0
    const text =
      toTextOrEmpty(fields['message']).trim() ||
      (rejected > 0
        ? `${count} item(s) saved from message #${message}; ${rejected} parser item(s) were rejected.`
        : `${count} Campaign item(s) saved from message #${message} with verified source binding.`)
    return { count, text }
  }

/**
 * Creates a reader for the result of saving an assistant response as one text. The reader returns
 * undefined unless the saved text is exactly this message.
 */
export const createSavedAssetReader =
  ({ thread, message, content }: Answer) =>
  (body: unknown): SaveResult | undefined => {
    const asset = toObjectOrEmpty(toObjectOrEmpty(body)['asset'])
    const isVerified =
      id(asset['id']) !== undefined &&
      Number(asset['source_thread_id']) === thread &&
      Number(asset['source_message_id']) === message &&
      asset['content'] === content &&
      isSha256Hex(asset['source_content_sha256'])
    return isVerified
      ? { count: 1, text: `Saved message #${message} as a verified Campaign asset.` }
      : undefined
  }

const isSha256Hex = (value: unknown) => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
