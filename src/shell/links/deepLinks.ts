import type { Platform } from '../device/device.ts'
import { serviceOrigin } from '../settings.ts'
import { parseAppUrl } from './parseAppUrl.ts'
import { parseUrl } from './parseUrl.ts'

/**
 * What a link from outside opens in the app: a conversation, a document review, or files that
 * another app has shared.
 */
export interface DeepLink {
  thread?: number | undefined
  review?: number | undefined
  share?: true
}

export function parseDeepLink(text: string, platform: Platform): DeepLink | null {
  const url = parseUrl(text)
  if (url?.origin === serviceOrigin) {
    const { searchParams: query } = url
    return {
      thread: parsePositiveId(query.get('thread')),
      review: parsePositiveId(query.get('review') || query.get('review_id')),
    }
  }
  const address = parseAppUrl(text, platform)
  const id = parsePositiveId(address?.path.split('/').find(Boolean))
  switch (address?.host) {
    case 'thread':
      return { thread: id }
    case 'review':
      return { review: id }
    case 'share':
      return { share: true }
    default:
      return null
  }
}

/**
 * Returns the app's URL for a conversation, a review or both, or an empty string if there is
 * neither.
 */
export function getAppPageUrl({ thread, review }: DeepLink): string {
  const query = new URLSearchParams()
  if (thread) query.set('thread', String(thread))
  if (review) query.set('review', String(review))
  const text = String(query)
  return text && `./?${text}`
}

/**
 * Parses an id, which is a string in links and can be a number in notifications. Returns undefined
 * if it is invalid.
 */
export function parsePositiveId(value: unknown): number | undefined {
  const id = Number(value)
  return Number.isSafeInteger(id) && id > 0 ? id : undefined
}
