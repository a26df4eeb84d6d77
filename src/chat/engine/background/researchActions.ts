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
import { isResearchUnfinished, readResearchRun } from './researchStatus.ts'

const request = createHttpClient({ errorSources: ['error'], fallback: '', xhr: true })
const once = createIdempotentClient(request)

const CANCEL_FAILED = 'Deep Research could not be cancelled.'
const SAVE_FAILED = 'The research PDF could not be saved.'

/**
 * Creates the user's actions for a research run. `ignorePendingDetails` is called when pending
 * responses with details of the selected run are outdated.
 */
export function createResearchActions(
  conversation: Conversation,
  { getState, setState }: StoreApi<ResearchState>,
  ignorePendingDetails: () => void,
): Pick<ResearchStore, 'cancelResearch' | 'saveResearchPdf'> {
  /**
   * Returns an error handler that displays the error in the panel, or as an alert if the user has
   * closed the panel.
   */
  const createResearchErrorHandler = (message: string) => {
    const isSameVisit = conversation.createVisitCheck()
    const isResearchPanelVisible = () =>
      isSameVisit() && conversation.getState().sidePanel === 'deep_research'
    return (error: unknown) =>
      isResearchPanelVisible()
        ? setState({ error: getErrorMessage(error) })
        : alertAfterTyping(message)
  }

  return {
    async cancelResearch(operation, summarize) {
      if (getState().cancelling.includes(operation)) return
      const handleError = createResearchErrorHandler(CANCEL_FAILED)
      setState(({ cancelling }) => ({ cancelling: [...cancelling, operation], error: null }))
      try {
        const response = await request(path`/api/web-research/background/${operation}/cancel`, {
          method: 'POST',
          json: { summarize },
          fallback: CANCEL_FAILED,
        })
        const changes = isObjectWithFields(response['research']) ? response['research'] : {}
        const status = toTextOrEmpty(changes['status']) || 'cancelling'
        // Don't update the run if it has ended before this response arrived.
        if (isResearchUnfinished(getState(), operation))
          setState(createResearchUpdater(operation, { ...changes, status, cancel_requested: true }))
        emitAppEvent('quorvin:web-research-updated')
      } catch (error) {
        handleError(error)
      } finally {
        setState(({ cancelling }) => ({ cancelling: cancelling.filter((id) => id !== operation) }))
      }
    },

    async saveResearchPdf(operation) {
      if (getState().isSavingPdf) return
      const isCurrent = conversation.createVisitCheck()
      const handleError = createResearchErrorHandler(SAVE_FAILED)
      setState({ isSavingPdf: true, error: null })
      try {
        const { file } = await once.add(path`/api/web-research/background/${operation}/save-pdf`, {
          fallback: SAVE_FAILED,
          isSuccess: ({ file }) => isObjectWithFields(file),
        })
        // Ignore the responses to earlier requests for the run's details, because they don't
        // include the PDF yet.
        if (getState().selectedId === operation) ignorePendingDetails()
        setState(createResearchUpdater(operation, { saved_pdf: file }))
        conversation.ports.reloadFiles()
      } catch (error) {
        handleError(error)
      } finally {
        if (isCurrent()) setState({ isSavingPdf: false })
      }
    },
  }
}

/** Returns a state update that changes a research run, wherever it's displayed. */
const createResearchUpdater =
  (operation: string, changes: Fields) =>
  ({ active, selectedRun }: ResearchState): Partial<ResearchState> => {
    const applyChangesToMatchingRun = (run: DeepResearchStatus) =>
      run.operation_uuid === operation ? readResearchRun({ ...run, ...changes }) : run
    return {
      active: active.map(applyChangesToMatchingRun),
      selectedRun: selectedRun && applyChangesToMatchingRun(selectedRun),
    }
  }
