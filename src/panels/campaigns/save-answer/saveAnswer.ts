import { isAccepted } from '../../../lib/http.ts'
import { fieldsOf, id, idOf, record, textOf } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readCampaign, request } from '../campaigns.ts'

/** A stored response of the assistant. Others can't be linked to an asset yet. */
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

/** Result of a save: the number of items and a message. */
export interface Saved {
  count: number
  text: string
}

const once = createOnce(request)

const COMMON = { idAs: (uuid: string) => `campaign-panel-${uuid}`, accept: isAccepted }

export const createCampaignFor = (answer: Answer, name: string) =>
  once
    .add('', {
      ...COMMON,
      json: { name: name.trim() },
      // Another response may need a campaign of the same name.
      about: [answer.thread, answer.message, name.trim()],
      read: record({ campaign: readCampaign }),
      unreadable: 'The campaign was not returned after creation.',
    })
    .then(({ campaign }) => campaign)

const sourceOf = ({ thread, message, content }: Answer) => ({
  content,
  source_thread_id: thread,
  source_message_id: message,
})

export function saveAnswer(campaign: number, answer: Answer, type: SaveType): Promise<Saved> {
  if (type === 'complete_brief')
    return once.add(path`/${campaign}/parse-assets`, {
      ...COMMON,
      json: sourceOf(answer),
      read: partsReceipt(answer),
      unreadable: 'The Campaign API did not return verified provenance for the selected message.',
    })
  return once.add(path`/${campaign}/assets`, {
    ...COMMON,
    json: { type, ...sourceOf(answer) },
    read: assetReceipt(answer),
    unreadable: 'The Campaign API did not return a verified asset bound to the selected message.',
  })
}

/** Verifies that the assets were created from this message. */
export const partsReceipt =
  ({ message }: Answer) =>
  (body: unknown): Saved | undefined => {
    const { saved, rejected_items, source_message_id, source_content_sha256, ...rest } =
      fieldsOf(body)
    const count = idOf(saved)
    if (
      count === null ||
      Number(source_message_id) !== message ||
      !isSha256Hex(source_content_sha256)
    )
      return undefined
    const rejected = idOf(rejected_items) ?? 0
    const text =
      textOf(rest['message']).trim() ||
      (rejected > 0
        ? `${count} item(s) saved from message #${message}; ${rejected} parser item(s) were rejected.`
        : `${count} Campaign item(s) saved from message #${message} with verified source binding.`)
    return { count, text }
  }

/** Verifies that the asset contains exactly this message. */
export const assetReceipt =
  ({ thread, message, content }: Answer) =>
  (body: unknown): Saved | undefined => {
    const asset = fieldsOf(fieldsOf(body)['asset'])
    const isBound =
      id(asset['id']) !== undefined &&
      Number(asset['source_thread_id']) === thread &&
      Number(asset['source_message_id']) === message &&
      asset['content'] === content &&
      isSha256Hex(asset['source_content_sha256'])
    return isBound
      ? { count: 1, text: `Saved message #${message} as a verified Campaign asset.` }
      : undefined
  }

const isSha256Hex = (value: unknown) => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
