import { useState } from 'react'
import { useStableCallback, useVersionedForm, type Form } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { waitAtMostOneSecond, type SiteConnection } from '../createSiteConnection.ts'
import { readSavedContent, type ContentKind, type SiteContent } from './content.ts'
import {
  buildContentDraft,
  buildSavedContentFromDraft,
  getChangedDetailsAfterEdit,
  type ContentDraft,
} from './contentDraft.ts'
import { createSiteContentSaver } from './createSiteContentSaver.ts'
import { mergeSavedSectionsIntoDraft } from './mergeSections.ts'

interface SiteContentFormOptions {
  connection: SiteConnection
  kind: ContentKind
  content: SiteContent
  toast: (text: string) => void
  onRecordSaved?: ((content: SiteContent) => void) | undefined
  onCreated?: ((content: SiteContent) => void) | undefined
  onClose: () => void
}

/** Holds the input for a page, article or event, and saves it to the site. */
export function useSiteContentForm(options: SiteContentFormOptions) {
  const { connection, kind, content, toast, onRecordSaved, onCreated, onClose } = options
  const [contentSaver] = useState(() =>
    createSiteContentSaver(
      (body) =>
        connection.changeContent(`${kind}.save`, body, (data) => readSavedContent(data) ?? null),
      () => connection.read(kind, readSavedContent, { id: Number(content.id) }),
    ),
  )
  const { form } = useVersionedForm(
    content,
    buildContentDraft,
    (draft, _, changed) => saveDraft(draft, changed),
    {
      isUnversioned: ({ content_hash: version }) => version === null,
      onSaved: onClose,
      checks: {
        title: 'A title is required.',
        ends_at: (end, { starts_at: start }) =>
          Boolean(start && end) &&
          String(end) < String(start) &&
          'End time must be after start time.',
      },
    },
  )
  /** Returns the current input, also after an await. */
  const getLatestDraft = useStableCallback(() => form.values)
  // After a lost response, new sections in the form have no IDs yet. Fill them in, so that the merge
  // recognizes these sections among the saved ones.
  addSectionsSavedByOthers(form, contentSaver.withKnownIds(form.values.sections))

  async function saveDraft(draft: ContentDraft, changed: Partial<ContentDraft>) {
    // Null if the site doesn't return the saved record.
    const savedContent = await contentSaver.save(draft, changed)
    // Replace the loaded record with the saved version. Otherwise, a user who reopens the record
    // right away to approve it would still get the old version.
    if (savedContent) onRecordSaved?.(savedContent)
    if (draft.id === null) onCreated?.(savedContent ?? draft)

    const pendingRefresh = connection.refreshes.run()
    await waitAtMostOneSecond(pendingRefresh)
    toast('Saved and verified on your site.')
    if (savedContent) return savedContent

    // If the user has kept typing, the next save needs the version that the site hasn't returned.
    // Then wait until the refresh has loaded it, even if this takes longer.
    const hasNewInput = !sameJsonContent(getLatestDraft(), draft)
    if (hasNewInput) await pendingRefresh
    return buildSavedContentFromDraft(draft)
  }

  /** Changes the current draft. Needed after an await, when `form.values` may be outdated. */
  const changeDraft = (getChanges: (latestDraft: ContentDraft) => Partial<ContentDraft>) =>
    form.change(getChanges(getLatestDraft()))
  return {
    form,
    changeDraft,
    /** Changes one of the draft's `details`. */
    changeDetail: (name: string, value: unknown) =>
      changeDraft((latestDraft) => ({
        changed_details: getChangedDetailsAfterEdit(latestDraft, name, value),
      })),
  }
}

/**
 * A save replaces all sections, so this adds the changes that others have saved to the user's
 * input. It runs during each render, because every loaded record and every edit can make it
 * necessary.
 */
function addSectionsSavedByOthers(form: Form<ContentDraft>, sections: ContentDraft['sections']) {
  const mergedFields = mergeSavedSectionsIntoDraft({ ...form.values, sections })
  if (mergedFields) form.change(mergedFields)
}
