import { getChangedFields } from '../../../../kit/data/changedFields.ts'
import { isConflictError, RequestError } from '../../../../lib/http.ts'
import type { Fields } from '../../../../lib/read.ts'
import { isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { PageSection, SiteContent } from './content.ts'
import { buildContentDraft, getContentRequestBody, type ContentDraft } from './contentDraft.ts'

/**
 * Creates functions for saving one page, article or event, which is never created twice. If the
 * response to a save was lost, the next save first repeats the lost request to find out the current
 * version.
 *
 * `write` returns null if the site doesn't return the saved record. Then `read` loads the IDs of
 * new sections.
 */
export function createSiteContentSaver(
  write: (body: Fields) => Promise<SiteContent | null>,
  read: () => Promise<SiteContent | null> = async () => null,
) {
  /** The latest request, until the site responds. It remains here if the response was lost. */
  let unansweredBody: Fields | null = null
  /** The sections in that request, with the keys that they have in the draft. */
  let unansweredSections: readonly PageSection[] = []
  /** IDs of new sections whose save response was lost, by their keys. */
  const recoveredSectionIds = new Map<string, number | null>()
  /**
   * The saved record, if the response to a save was lost and the request had to be repeated to get
   * it. The next save is based on this record.
   */
  let recoveredRecord: SiteContent | null = null
  /** Whether a new record was created without the site returning its ID. */
  let isCreatedWithoutId = false

  async function sendRecord(body: Fields) {
    unansweredBody = body
    try {
      const savedRecord = await write(body)
      unansweredBody = null
      isCreatedWithoutId = savedRecord === null && !('id' in body)
      return savedRecord
    } catch (failure) {
      if (!isRequestOutcomeUnknown(failure)) unansweredBody = null
      throw failure
    }
  }

  const fillInSectionIds = (sections: readonly PageSection[]): PageSection[] =>
    sections.map((section) => ({
      ...section,
      id: section.id ?? recoveredSectionIds.get(section.key) ?? null,
    }))

  function rememberSectionIds({ sections }: SiteContent) {
    if (sections.length !== unansweredSections.length) return
    for (const [index, { key }] of unansweredSections.entries())
      recoveredSectionIds.set(key, sections[index]!.id)
  }

  /** Repeats a save whose response was lost, to get the saved record and the IDs of new sections. */
  async function repeatUnansweredSave(body: Fields) {
    try {
      recoveredRecord = await sendRecord(body)
      let savedRecord = recoveredRecord
      const hasNewSections = unansweredSections.some(({ id }) => id === null)
      if (!savedRecord && hasNewSections && !isCreatedWithoutId)
        savedRecord = await read().catch(() => null)
      if (savedRecord) rememberSectionIds(savedRecord)
    } catch (failure) {
      // The service has rejected the input of the earlier save. The user has corrected it since, so
      // continue.
      if (isRequestOutcomeUnknown(failure)) throw failure
    }
  }

  /**
   * Throws an error if the record was created but its ID is unknown. The error counts as a
   * conflict, so the lists reload and show the record.
   */
  function throwIfCreatedWithoutId() {
    if (isCreatedWithoutId) throw new RequestError(ALREADY_CREATED, 'refused', 409)
  }

  /**
   * Saves the draft. If the response to the previous save was lost and the draft has changed since,
   * this takes two requests: the first one repeats the previous save, and the second one saves the
   * changes on top of it.
   */
  async function saveContentRecord(input: ContentDraft, changed: Partial<ContentDraft>) {
    const getSaveRequestBody = () => {
      const draft = { ...input, sections: fillInSectionIds(input.sections) }
      if (!recoveredRecord)
        return getContentRequestBody(draft, { includesSections: changed.sections !== undefined })
      const { id, content_hash } = recoveredRecord
      const changedSinceRecovery = getChangedFields(draft, buildContentDraft(recoveredRecord))
      return getContentRequestBody(
        { ...draft, id, content_hash },
        { includesSections: changedSinceRecovery.sections !== undefined },
      )
    }
    throwIfCreatedWithoutId()
    if (unansweredBody && !sameJsonContent(unansweredBody, getSaveRequestBody())) {
      await repeatUnansweredSave(unansweredBody)
      throwIfCreatedWithoutId()
    }
    unansweredSections = input.sections
    try {
      const saved = await sendRecord(getSaveRequestBody())
      recoveredRecord = null
      return saved
    } catch (failure) {
      // After a conflict, an existing record is loaded again, so `recoveredRecord` is outdated.
      // Keep it for a new record, because only `recoveredRecord` contains its ID.
      if (isConflictError(failure) && input.id !== null) recoveredRecord = null
      throw failure
    }
  }

  return {
    save: saveContentRecord,
    /**
     * Fills in the IDs of new sections. If the response to their save was lost, the IDs are only
     * known after a later request.
     */
    withKnownIds: fillInSectionIds,
  }
}

const ALREADY_CREATED =
  'Your first version is already on the site. Copy any newer changes, then open that version from the list and paste them in.'
