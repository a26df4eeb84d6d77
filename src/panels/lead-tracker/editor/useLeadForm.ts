import { useStableCallback, useVersionedForm } from '../../../kit/data/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import {
  applyDraftToLead,
  leadToDraft,
  EMPTY_DRAFT,
  toLeadRequestFields,
  type LeadDraft,
} from '../leadDraft.ts'
import { loadLead, saveLead } from '../requests.ts'
import type { TrackedLead } from '../tracked.ts'

/**
 * Form for a new or existing lead. `onLeadSaved` is called after each save, with null for a new
 * lead. `onClose` isn't called if the user has typed more in the meantime.
 *
 * The returned `lead` is the version that the user is editing. It can be older than `latestLead`,
 * because a changed lead doesn't replace unsaved input.
 */
export function useLeadForm(
  latestLead: TrackedLead | null,
  onLeadSaved: (existingLead: TrackedLead | null) => void,
  onClose: () => void,
) {
  const { form, base: lead } = useVersionedForm(
    latestLead,
    (savedLead) => (savedLead ? leadToDraft(savedLead) : EMPTY_DRAFT),
    (draft, savedLead, changes) =>
      savedLead ? updateLead(savedLead, draft, changes) : createLead(draft),
    { createsRecord: latestLead === null, onSaved: onClose },
  )
  // A running save calls this to find out what the user has typed since it started.
  const getCurrentDraft = useStableCallback((): LeadDraft => form.values)

  async function createLead(draft: LeadDraft): Promise<undefined> {
    await saveLead(null, toLeadRequestFields(draft))
    onLeadSaved(null)
  }

  async function updateLead(
    savedLead: TrackedLead,
    draft: LeadDraft,
    changes: Partial<LeadDraft>,
  ): Promise<TrackedLead | undefined> {
    await saveLead(savedLead, toLeadRequestFields(changes))
    onLeadSaved(applyDraftToLead(savedLead, draft))
    // If everything is saved, the form closes, so it doesn't need the latest version.
    const isEverythingSaved = sameJsonContent(getCurrentDraft(), draft)
    return isEverythingSaved ? undefined : loadLatestLead(savedLead.id)
  }

  return { form, lead }
}

/**
 * Loads the lead after a save, because the next save has to send its latest revision number, which
 * the response to the save may not contain. If this fails or takes too long, the next save fails with
 * a conflict once, loads the latest lead and can then be repeated.
 */
async function loadLatestLead(leadId: number): Promise<TrackedLead | undefined> {
  try {
    const { lead } = await loadLead(leadId, AbortSignal.timeout(RELOAD_TIMEOUT_MS))
    return lead
  } catch {
    return undefined
  }
}

const RELOAD_TIMEOUT_MS = 8000
