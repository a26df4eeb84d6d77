import type { StoreApi } from 'zustand/vanilla'
import { alertAfterTyping } from '../../../kit/page/browserDialogs.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { isObjectWithFields, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { ResearchState, ResearchStore } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import type { DeepResearchStatus } from '../records.ts'
import { isResearchUnfinished } from './findResearchRun.ts'
import { readResearchRun } from './researchStatus.ts'

export const requestResearch = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: '',
  sendsXhrHeader: true,
})
/** If the response is lost, the next click repeats the request instead of saving a second PDF. */
const idempotentRequest = createIdempotentClient(requestResearch)

const CANCEL_FAILED = 'Deep Research could not be cancelled.'
const SAVE_FAILED = 'The research PDF could not be saved.'

/**
 * Creates the user's actions for a research run. `ignorePendingDetails` is called when an action has
 * changed the selected run, so that a response to an earlier request doesn't undo that change.
 */
export function createResearchActions(
  conversation: Conversation,
  { getState, setState }: StoreApi<ResearchState>,
  ignorePendingDetails: () => void,
): Pick<ResearchStore, 'cancelResearch' | 'saveResearchPdf'> {
  /** Changes a research run, wherever it's displayed. */
  const updateRun = (runId: string, changes: Fields) => {
    const applyChangesToMatchingRun = (run: DeepResearchStatus) =>
      run.operation_uuid === runId ? readResearchRun({ ...run, ...changes }) : run
    setState(({ active, selectedRun }) => ({
      active: active.map(applyChangesToMatchingRun),
      selectedRun: selectedRun && applyChangesToMatchingRun(selectedRun),
    }))
  }

  /**
   * Displays an error in the panel, or `alertText` as an alert if the user has closed the panel or
   * left the conversation.
   */
  const handleError = (error: unknown, alertText: string, isSameVisit: () => boolean) => {
    if (isSameVisit() && conversation.getState().sidePanel === 'deep_research')
      setState({ error: getErrorMessage(error) })
    else alertAfterTyping(alertText)
  }

  return {
    async cancelResearch(runId, summarize) {
      if (getState().cancelling.includes(runId)) return
      const isSameVisit = conversation.createVisitCheck()
      setState(({ cancelling }) => ({ cancelling: [...cancelling, runId], error: null }))
      try {
        const response = await requestResearch(path`/api/web-research/background/${runId}/cancel`, {
          method: 'POST',
          json: { summarize },
          fallbackMessage: CANCEL_FAILED,
        })
        const changes = isObjectWithFields(response['research']) ? response['research'] : {}
        const status = toTextOrEmpty(changes['status']) || 'cancelling'
        // Don't update the run if it has ended before this response arrived.
        if (isResearchUnfinished(getState(), runId))
          updateRun(runId, { ...changes, status, cancel_requested: true })
        emitAppEvent('quorvin:web-research-updated')
      } catch (error) {
        handleError(error, CANCEL_FAILED, isSameVisit)
      } finally {
        setState(({ cancelling }) => ({ cancelling: cancelling.filter((id) => id !== runId) }))
      }
    },

    async saveResearchPdf(runId) {
      if (getState().isSavingPdf) return
      const isSameVisit = conversation.createVisitCheck()
      setState({ isSavingPdf: true, error: null })
      try {
        const { file } = await idempotentRequest.create(
          path`/api/web-research/background/${runId}/save-pdf`,
          {
            fallbackMessage: SAVE_FAILED,
            isSuccess: ({ file }) => isObjectWithFields(file),
          },
        )
        // Ignore the responses to earlier requests for the run's details, because they don't
        // include the PDF yet.
        if (getState().selectedId === runId) ignorePendingDetails()
        updateRun(runId, { saved_pdf: file })
        conversation.ports.reloadFiles()
      } catch (error) {
        handleError(error, SAVE_FAILED, isSameVisit)
      } finally {
        // Leaving the conversation has already reset this, and the user may be saving the PDF of
        // another run since.
        if (isSameVisit()) setState({ isSavingPdf: false })
      }
    },
  }
}
