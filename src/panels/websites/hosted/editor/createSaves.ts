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
 * Saves one record, press after press. When an answer is lost, nobody knows whether the record is made
 * or changed. So before other words are sent, the same are once more: they are written once, and their
 * answer tells what the others are written over. `write` answers null where the site doesn't say how the
 * record stands now; then `read` tells at least which ids its new sections have got.
 */
export function createSaves(
  write: (body: Fields) => Promise<SiteContent | null>,
  read: () => Promise<SiteContent | null> = async () => null,
) {
  let unanswered: Fields | null = null
  let unansweredSections: readonly PageSection[] = []
  /** The ids that new sections have got with a lost answer, by their keys. */
  const ids = new Map<string, number | null>()
  /** The record as a repeated request has told it. */
  let found: SiteContent | null = null
  /** A new record is there, but nobody has said which it is. */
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

  /** As a conflict it has the lists read anew, which show the first version then. */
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
        // A refusal is about words that were put right since.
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
      // A new record has nothing else by which it could be found again.
      if (isConflict(failure) && typed.id !== null) found = null
      throw failure
    }
  }

  return {
    save,
    /** The same sections, with the ids that only a lost answer told. */
    withKnownIds,
  }
}

const IS_MADE =
  'Your first version is already on the site. Copy any changes you’ve made since, then open that version from the list.'
