import {
  anyId,
  idAsIs,
  parseNumericId,
  list,
  withDefault,
  object,
  text,
  toTextOrEmpty,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { ImageOptions } from '../../../publishing/index.ts'
import { newsletterRequest, sendNewsletterWriteOnce } from '../requests.ts'

const readDraftEntry = object({ id: anyId, subject_line: text, list_name_cached: text })

export const loadNewsletterDrafts = (signal: AbortSignal) =>
  newsletterRequest('/api/marketing/mailchimp/draft-designs', {
    signal,
    cache: 'no-store',
    read: object({ drafts: list(readDraftEntry) }),
  })

export const getNewsletterDraftLabel = ({
  id: draftId,
  ...draft
}: Read<typeof readDraftEntry>): string =>
  [`#${draftId}`, draft.subject_line, draft.list_name_cached].filter(Boolean).join(' · ')

/** A newsletter draft that Quorvin stores, with its complete email. */
export type Draft = Read<typeof readDraft>
const readDraft = object({
  id: anyId,
  subject: text,
  audience: text,
  revision: withDefault(idAsIs, 0),
  /** Status of the draft. Its images can only be changed in the status `review`. */
  status: text,
  html: text,
  images: list(object({ id: idAsIs, url: text, alt: text })),
  account_id: text,
  user_id: text,
})

export type EmailImage = Draft['images'][number]

export const loadNewsletterDraft = (draftId: number | string, signal: AbortSignal) =>
  newsletterRequest(path`/api/marketing/mailchimp/draft-designs/${draftId}`, {
    signal,
    cache: 'no-store',
    read: readDraft,
  })

type ImageAction = 'generate' | 'existing' | 'inspiration' | 'edit'

/** An unsaved change to one image of a newsletter draft. */
export interface ImageChange {
  /** Id of the image to change. Empty to add a new one. */
  blockId: string | number
  action: ImageAction
  prompt: string
  /** Id of the new image in Files, which isn't part of the newsletter until the user applies it. */
  fileId: number | null
  alt: string
}

export const getEmptyImageChange = (replacedImage?: EmailImage): ImageChange => ({
  blockId: replacedImage?.id ?? '',
  action: 'generate',
  prompt: '',
  fileId: null,
  alt: replacedImage?.alt ?? '',
})

export const hasImageChange = ({ fileId, prompt }: ImageChange): boolean =>
  fileId !== null || prompt.trim() !== ''

export type Placement = 'top' | 'bottom'

const GENERATION_TIMEOUT_MS = 600_000

const hasSucceeded = ({ success, status }: Fields) => success === true && status === 'succeeded'
const getResponseMessage = (response: Fields) => toTextOrEmpty(response['message'])

/**
 * Generates an image for a newsletter. Each image costs money, so retries reuse the request id
 * until the service has confirmed the result.
 */
export function generateNewsletterImage(
  draft: Draft,
  { blockId, action, prompt }: ImageChange,
  options: ImageOptions,
) {
  const imageRequest = {
    block_id: blockId,
    mode: action,
    prompt: prompt.trim(),
    image_options: options,
  }
  return sendNewsletterWriteOnce(
    {
      owner: draft,
      action: `generate-${draft.id}`,
      address: path`/api/marketing/mailchimp/draft-designs/${draft.id}/generate-image`,
      json: { revision: draft.revision, ...imageRequest },
      // Without the revision, because it can be different in a retry.
      identity: imageRequest,
      isPaid: true,
      unconfirmedMessage:
        'The image result could not be verified. Check My Files before starting another request.',
    },
    (answer) => {
      const fileId = parseNumericId(answer['file_id'])
      return hasSucceeded(answer) && fileId ? { fileId, message: getResponseMessage(answer) } : null
    },
    { timeoutMs: GENERATION_TIMEOUT_MS },
  )
}

/** Adds the new image to the newsletter, or replaces the selected image with it. */
export function applyImageToNewsletter(
  draft: Draft,
  { blockId, fileId, alt }: ImageChange,
  placement: Placement,
) {
  const change = { block_id: blockId, file_id: fileId, alt: alt.trim(), placement }
  return sendNewsletterWriteOnce(
    {
      owner: draft,
      action: `apply-${draft.id}`,
      address: path`/api/marketing/mailchimp/draft-designs/${draft.id}/apply-image`,
      json: { revision: draft.revision, ...change },
      identity: change,
      unconfirmedMessage: 'The image change was not verified. Reload the preview.',
    },
    (answer) => (hasSucceeded(answer) ? { message: getResponseMessage(answer) } : null),
  )
}

export const saveNewsletterAsTemplate = (draft: Draft, templateName: string) => {
  const name = templateName.trim()
  return sendNewsletterWriteOnce(
    {
      owner: draft,
      action: `save-template-${draft.id}`,
      address: path`/api/marketing/mailchimp/draft-designs/${draft.id}/save-template`,
      json: { revision: draft.revision, name },
      identity: name,
      unconfirmedMessage:
        'We couldn’t confirm that the template was saved. Look for it in Templates.',
    },
    (answer) => ({ message: getResponseMessage(answer) }),
  )
}
