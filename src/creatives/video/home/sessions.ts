import { id, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { creativesApi } from '../../api.ts'

const readSession = object({ id, name: text, revision: number, updated_at: optional(text) })

export type VideoSession = Read<typeof readSession>

const readSessions = object({ items: list(readSession), pages: number })

export async function loadVideoSessions(page: number, search: string, signal: AbortSignal) {
  const query = new URLSearchParams({ page: String(page), search })
  const { items, pages } = await creativesApi(`videos/sessions?${query}`, null, {
    read: readSessions,
    signal,
    fallbackMessage: 'Video sessions could not be loaded.',
  })
  return { items, hasMore: page < pages }
}
