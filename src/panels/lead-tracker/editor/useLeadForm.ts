import { useLayoutEffect, useRef } from 'react'
import { useVersionedForm } from '../../../kit/data/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { loadLead, saveLead } from '../requests.ts'
import {
  applyDraftToLead,
  EMPTY_DRAFT,
  createLeadDraft,
  toLeadRequestFields,
  type TrackedLead,
} from '../tracked.ts'

/**
 * Form for a new or existing lead. `onSaved` is called after each save. `onClose` isn't called if
 * the user has typed more in the meantime.
 *
 * The returned `lead` is the version that the user is editing. It can be older than `loadedLead`,
 * because a changed lead doesn't replace unsaved input.
 */
export function useLeadForm(
  loadedLead: TrackedLead | null,
  onSaved: (existingLead: TrackedLead | null) => void,
  onClose: () => void,
) {
  /**
   * The latest input, so that a running save can detect what the user has typed since it started.
   */
  const currentInput = useRef(EMPTY_DRAFT)
  const { form, base: lead } = useVersionedForm(
    loadedLead,
    (savedLead) => (savedLead ? createLeadDraft(savedLead) : EMPTY_DRAFT),
    async (draft, savedLead, changed) => {
      if (!savedLead) {
        await saveLead(null, toLeadRequestFields(draft))
        onSaved(null)
        return
      }
      await saveLead(savedLead, toLeadRequestFields(changed))
      onSaved(applyDraftToLead(savedLead, draft))
      const hasTypedDuringSave = !sameJsonContent(currentInput.current, draft)
      if (!hasTypedDuringSave) return
      // The form stays open. Its next save has to send the lead's latest revision number, which the
      // response may not contain, so load it.
      const latest = await loadLead(savedLead.id, AbortSignal.timeout(RELOAD_TIMEOUT_MS)).catch(
        () => null,
      )
      return latest?.lead
    },
    { createsRecord: loadedLead === null, onSaved: onClose },
  )
  useLayoutEffect(() => {
    currentInput.current = form.values
  })
  return { form, lead }
}

/**
 * Time limit in milliseconds for reloading the lead after a save. If it's exceeded, the next save
 * fails with a conflict once, loads the latest lead and can then be repeated.
 */
const RELOAD_TIMEOUT_MS = 8000
