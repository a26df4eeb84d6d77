import {
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi } from '../api.ts'
import { readDesignRevision } from '../document/readDesign.ts'
import type { CreativeDocument } from '../document/records.ts'

const readVersion = object({
  html: text,
  note: text,
  screens: list(object({ id: textId, name: text })),
})

/** One version of a clickable mockup, as a complete HTML page. */
export type MockupVersion = Read<typeof readVersion>

const readMockup = object({
  origin: text,
  current: optional(readVersion),
  /** A proposed version that the user has not yet accepted or discarded. */
  candidate: optional(readVersion),
})

export type Mockup = Read<typeof readMockup>

/**
 * Returns the clickable mockup of a design, or null if it has none. The service calls the mockup
 * `interactive`, and some messages call it an HTML prototype.
 */
export const getMockup = ({ interactive }: CreativeDocument): Mockup | null =>
  interactive ? readMockup(interactive) : null

const readItem = object({
  id,
  title: text,
  /**
   * Kind of the mockup. "screen_flow" and "linked_html" are edited in the design editor, so they
   * open there.
   */
  kind: text,
  origin: text,
  revision: number,
  has_candidate: flag,
  has_current: flag,
})

export type MockupListItem = Read<typeof readItem>

export async function loadMockups(page: number, signal: AbortSignal) {
  const { items, next_page: next } = await creativesApi(
    `interactive?page=${page}&include_legacy=1`,
    null,
    { signal, read: object({ items: list(readItem), next_page: optional(number) }) },
  )
  return { items, hasMore: next !== null }
}

/** Loads the mockup as it was in an earlier revision of its design. */
export async function loadMockupRevision(
  designId: number,
  revision: number,
  signal: AbortSignal,
): Promise<Mockup> {
  const response = await creativesApi(path`designs/${designId}/revisions/${revision}`, null, {
    signal,
  })
  const savedRevision = readDesignRevision(response)
  const mockup = savedRevision && getMockup(savedRevision.document)
  if (!mockup) throw new Error('This revision predates the HTML prototype.')
  return mockup
}
