import { changedFields } from '../../../../kit/data/changedFields.ts'
import { isOutdated } from '../../../../kit/data/index.ts'
import type { Fields } from '../../../../lib/read.ts'
import { isUnanswered } from '../../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { bodyOf, draftOf, type ContentDraft, type SiteContent } from './content.ts'

/**
 * Saves one record, press after press. When an answer is lost, nobody knows whether the record is made
 * or changed. So before other words are sent, the same are once more: they are written once, and their
 * answer tells what the others are written over.
 */
export function createSaves(write: (body: Fields) => Promise<SiteContent | null>) {
  let unheard: Fields | null = null
  /** The record as a repeated request has told it. */
  let found: SiteContent | null = null

  async function send(body: Fields) {
    unheard = body
    try {
      const answer = await write(body)
      unheard = null
      return answer
    } catch (failure) {
      if (!isUnanswered(failure)) unheard = null
      throw failure
    }
  }

  return async (draft: ContentDraft, changed: Partial<ContentDraft>) => {
    const body = () => {
      if (!found) return bodyOf(draft, changed)
      const { id, content_hash } = found
      return bodyOf({ ...draft, id, content_hash }, changedFields(draft, draftOf(found)))
    }
    if (unheard && !sameJsonContent(unheard, body())) {
      try {
        found = await send(unheard)
      } catch (failure) {
        // A refusal is about words that were put right since.
        if (isUnanswered(failure)) throw failure
      }
    }
    try {
      const saved = await send(body())
      found = null
      return saved
    } catch (failure) {
      if (isOutdated(failure)) found = null
      throw failure
    }
  }
}
