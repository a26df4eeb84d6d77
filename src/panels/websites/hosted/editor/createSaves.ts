import { changedFields } from '../../../../kit/data/changedFields.ts'
import { isConflict, RequestError } from '../../../../lib/http.ts'
import type { Fields } from '../../../../lib/read.ts'
import { isUnanswered } from '../../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import {
  bodyOf,
  draftOf,
  type ContentDraft,
  type PageSection,
  type SiteContent,
} from './content.ts'

/**
 * Saves one record. If a response is lost, it is unknown whether the record was saved. The next
 * save then repeats that request first: the service handles it only once, and its response is the
 * version to save over. `write` returns null if the site doesn't return the saved record. In that
 * case, `read` loads the IDs of new sections.
 */
export function createSaves(
  write: (body: Fields) => Promise<SiteContent | null>,
  read: () => Promise<SiteContent | null> = async () => null,
) {
  let unanswered: Fields | null = null
  let unansweredSections: readonly PageSection[] = []
  /** IDs of new sections whose save response was lost, by their keys. */
  const ids = new Map<string, number | null>()
  /** The record that a repeated request has returned. */
  let found: SiteContent | null = null
  /** A new record was created, but the site hasn't returned its ID. */
  let isMade = false

  async function send(body: Fields) {
    unanswered = body
    try {
      const answer = await write(body)
      unanswered = null
      isMade = answer === null && !('id' in body)
      return answer
    } catch (failure) {
      if (!isUnanswered(failure)) unanswered = null
      throw failure
    }
  }

  const withKnownIds = (sections: readonly PageSection[]): PageSection[] =>
    sections.map((section) => ({ ...section, id: section.id ?? ids.get(section.key) ?? null }))

  function rememberIds({ sections }: SiteContent) {
    if (sections.length !== unansweredSections.length) return
    for (const [index, { key }] of unansweredSections.entries()) ids.set(key, sections[index]!.id)
  }

  /**
   * Prevents a second record. The error counts as a conflict, so the lists reload and show the
   * first version.
   */
  function refuseSecond() {
    if (isMade) throw new RequestError(IS_MADE, 'refused', 409)
  }

  async function save(typed: ContentDraft, changed: Partial<ContentDraft>) {
    const body = () => {
      const draft = { ...typed, sections: withKnownIds(typed.sections) }
      if (!found) return bodyOf(draft, changed)
      const { id, content_hash } = found
      return bodyOf({ ...draft, id, content_hash }, changedFields(draft, draftOf(found)))
    }
    refuseSecond()
    if (unanswered && !sameJsonContent(unanswered, body())) {
      try {
        found = await send(unanswered)
        const hasNew = unansweredSections.some(({ id }) => id === null)
        const stored = found ?? (hasNew && !isMade ? await read().catch(() => null) : null)
        if (stored) rememberIds(stored)
      } catch (failure) {
        // The service has rejected the old input. The user has corrected it since, so continue.
        if (isUnanswered(failure)) throw failure
      }
      refuseSecond()
    }
    unansweredSections = typed.sections
    try {
      const saved = await send(body())
      found = null
      return saved
    } catch (failure) {
      // For a new record, keep `found`: nothing else identifies it.
      if (isConflict(failure) && typed.id !== null) found = null
      throw failure
    }
  }

  return {
    save,
    /** Adds the IDs of new sections that became known after a lost response. */
    withKnownIds,
  }
}

const IS_MADE =
  'Your first version is already on the site. Copy any changes you’ve made since, then open that version from the list.'
