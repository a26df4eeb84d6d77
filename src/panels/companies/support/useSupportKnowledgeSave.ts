import { useState } from 'react'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isConflictError } from '../../../lib/http.ts'
import { saveIgnoringOwnConflict } from '../saveIgnoringOwnConflict.ts'
import { useSaveHandler } from '../useSaveHandler.ts'
import {
  areTopicsValid,
  buildSupportDocumentFromDraft,
  hasUnsavedSupportKnowledge,
  isDraftEqualToDocument,
  loadSupportKnowledge,
  saveSupportKnowledge,
  type Draft,
  type KnowledgeDraftStore,
  type SupportRecord,
} from './knowledge.ts'

const DISCARD_QUESTION =
  'Reload saved support knowledge and discard your unsaved changes? Copy any text you want to keep first.'

/** Saves the support knowledge, or replaces the draft with the saved version. */
export function useSupportKnowledgeSave(companyId: number, draft: KnowledgeDraftStore) {
  /**
   * Error message if a colleague has saved other answers in the meantime. It stays until the user
   * reloads, even if other actions succeed.
   */
  const [conflict, setConflict] = useState<string | null>(null)
  const action = useActionRunner()
  const toast = useToast(Infinity)
  const getUnsavedDraft = () => {
    const current = draft.getState()
    return hasUnsavedSupportKnowledge(current) && current
  }
  const unsavedWork = useUnsavedWorkTracker(getUnsavedDraft)

  const handleSaveClick = useSaveHandler({
    action,
    unsavedWork,
    // If the user clicks again during a save, newer changes are only sent if all topics are valid.
    getUnsavedInput: () => areTopicsValid(draft.getState()) && getUnsavedDraft(),
    async send() {
      const sentDraft = draft.getState()
      try {
        return { sentDraft, savedRecord: await sendDraft(companyId, sentDraft) }
      } catch (failure) {
        if (isConflictError(failure)) setConflict(getErrorMessage(failure))
        throw failure
      }
    },
    onSaved({ sentDraft, savedRecord }) {
      draft.markSaved(sentDraft, savedRecord)
      // The user has changed something else during the save.
      if (hasUnsavedSupportKnowledge(draft.getState())) return
      toast(
        savedRecord.document.enabled
          ? 'Saved. Phone, email, website chat and Quorvin chat can use approved topics on their next answer.'
          : 'Saved. Support knowledge is off; your existing company FAQs still work.',
      )
    },
  })

  const reloadSavedKnowledge = () => {
    if (getUnsavedDraft() && !confirmAction(DISCARD_QUESTION)) return
    void action.run('reload', async () => {
      draft.reset(await loadSupportKnowledge(companyId))
      setConflict(null)
      toast('Saved version loaded.')
    })
  }

  return {
    handleSaveClick,
    reloadSavedKnowledge,
    isSavingOrReloading: action.busy,
    isReloading: action.isBusy('reload'),
    hasConflict: conflict !== null,
    error: action.error ?? conflict,
  }
}

const sendDraft = (companyId: number, draft: Draft): Promise<SupportRecord> =>
  saveIgnoringOwnConflict({
    save: () =>
      saveSupportKnowledge(companyId, draft.saved.revision, buildSupportDocumentFromDraft(draft)),
    loadLatest: () => loadSupportKnowledge(companyId),
    isOwnVersion: ({ document }) => isDraftEqualToDocument(draft, document),
  })
