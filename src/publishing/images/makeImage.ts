import { createClient, errorText, isAccepted } from '../../lib/http.ts'
import { fieldsOf, idOf } from '../../lib/read.ts'
import { createRetryIds, idInHead, mayStillCome } from '../../lib/retryIds.ts'
import { cutText } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { NO_REFERENCES, type ImageOptions } from './options.ts'
import { imagePath, type SiteProvider } from './sites.ts'

/** What an image is made for, and what it is based on. */
export interface ImageOrder {
  siteId: number | string
  provider: SiteProvider
  /** "page", "post" or "event", as in the service's messages. */
  purpose: string
  /** Text that the image has to match. */
  context: string
  options: ImageOptions
  how: HowMade
  /** The user's own image, which is either edited or used as inspiration. */
  reference: File | null
}

/** From instructions only, with an image as inspiration, or by editing the user's own image. */
export type HowMade = 'generate' | 'inspiration' | 'edit'

const CONTEXT_LIMIT = 6000
const TIMEOUT_MS = 600_000

const UNVERIFIED = 'The image could not be verified. Check My Files before trying again.'
const NOT_LOADED = 'Image saved, but preview could not load. Retry to retrieve the same image.'

const request = createClient({ errors: ['error', 'response', 'message'], fallback: UNVERIFIED })

/**
 * Each image costs money. So the same request is repeated until its image has arrived, or until the
 * service reports a final failure.
 */
const ids = createRetryIds({
  key: 'qv_made_images',
  neverExpires: true,
  keepAfter: mayStillCome,
})

/** Returns why an image can't be generated yet, or null if it can. */
export function missingIn({ context, options, reference, how }: ImageOrder): string | null {
  const style = options.image_style.trim()
  if (how === 'edit' && !style) return 'Describe what to change and preserve.'
  if (!context.trim() && !style) return 'Add the article topic first, or describe your image.'
  const hasExample = how === 'inspiration' && options.image_reference_ids.length > 0
  return how === 'generate' || reference || hasExample
    ? null
    : 'Choose or upload a reference image first.'
}

/** Resolves to the image when the service has generated and stored it. */
export function makeImage(order: ImageOrder, onSaved: () => void): Promise<File> {
  const { siteId, provider, reference } = order
  const fields = fieldsIn(order)
  const address = imagePath(siteId, provider)
  const supplied = reference && [reference.name, reference.size, reference.lastModified]
  return ids.add([address, fields, supplied], async (id) => {
    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.set(name, value)
    if (reference) form.set('reference_image', reference)
    const answer = await request(address, {
      method: 'POST',
      form,
      headers: idInHead(id),
      accept: isAccepted,
      timeoutMs: TIMEOUT_MS,
    })
    const fileId = savedFile(answer)
    onSaved()
    return downloadMadeImage(fileId, 'website', WORDS)
  })
}

function fieldsIn({ provider, purpose, context, options, reference, how }: ImageOrder) {
  const place = provider === 'wordpress' ? 'WordPress' : 'Quorvin Sites'
  const hasExamples = reference !== null || options.image_reference_ids.length > 0
  return {
    purpose,
    prompt: `For a ${place} ${purpose}.\nContent context: ${cutText(context, CONTEXT_LIMIT)}`,
    reference_mode: how === 'edit' ? 'edit' : hasExamples ? 'inspiration' : 'none',
    image_options: JSON.stringify({ ...options, ...(how === 'edit' && NO_REFERENCES) }),
  }
}

/** Without a file id in the response, it is unknown whether there is an image. */
function savedFile(answer: Record<string, unknown>): number {
  if (answer['success'] !== true || answer['status'] !== 'succeeded')
    throw new Error(errorText(answer, ['error', 'response']) ?? UNVERIFIED)
  const fileId = idOf(fieldsOf(fieldsOf(answer['result'])['provider'])['file_id'])
  if (!fileId) throw new Error('No saved image reference was returned. Check My Files.')
  return fileId
}

const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/png': 'png',
}

const WORDS = { lost: NOT_LOADED, wrong: 'The saved file was not a supported image.' }

/** Downloads a generated image. The file is named after its purpose. */
export async function downloadMadeImage(
  fileId: number,
  purpose: string,
  words: { lost: string; wrong: string },
): Promise<File> {
  const image = await request(path`/api/files/${fileId}/download`, {
    read: 'blob',
    timeoutMs: TIMEOUT_MS,
  }).catch(() => {
    throw new Error(words.lost)
  })
  const extension = EXTENSIONS[image.type]
  if (!extension) throw new Error(words.wrong)
  return new File([image], `${purpose}-${fileId}.${extension}`, {
    type: image.type,
    lastModified: fileId,
  })
}
