import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Market } from '../createMarketController.ts'
import type { DeepDive } from '../records.ts'
import { startDeepDive } from '../requests.ts'
import { getCurrentSearchTab, getResearchCompanyName, getSearchTabName } from '../state.ts'
import { getDeepDiveSelectionError, findDeepDiveForBusiness } from './deepDives.ts'

const RERUN_QUESTION =
  'Some selected businesses already have deep dives. Re-run analysis with fresh data? (Cancel to view existing results)'

/**
 * Starts deep dives into businesses of the opened list, with the question that the user has
 * entered. If some of them are in `existingDeepDives`, asks whether to repeat the research.
 */
export async function startDeepDives(
  market: Market,
  existingDeepDives: readonly DeepDive[],
  businessIds: readonly number[],
): Promise<void> {
  const state = market.store.getState()
  const tabName = getSearchTabName(state)
  const { listId, researchQuestion, deepDiveRun } = getCurrentSearchTab(state)
  const isAlreadyStarting = deepDiveRun !== null && deepDiveRun.ids === null
  if (listId === null || isAlreadyStarting) return
  const selectionError = getDeepDiveSelectionError(businessIds)
  if (selectionError) return market.changeCurrentSearchTab({ error: selectionError })
  const hasExistingDeepDives = businessIds.some((id) =>
    findDeepDiveForBusiness(existingDeepDives, id),
  )
  if (hasExistingDeepDives && !confirmAction(RERUN_QUESTION))
    return market.changeCurrentSearchTab({ showsDeepDives: true })
  const question = researchQuestion.trim()
  const description = `${getResearchCompanyName(state)}${question && ` — ${question}`}`
  if (!confirmAction(`Start deep research for ${description}?`)) return

  const run = {
    ids: null,
    listId,
    companyId: state.companyId,
    researchQuestion: question,
    note: 'Starting deep dive analysis...',
  }
  market.changeCurrentSearchTab({ deepDiveRun: run, showsDeepDives: false, error: null })
  try {
    const { deep_dive_ids: startedIds } = await startDeepDive({
      result_ids: businessIds,
      job_id: listId,
      company_id: state.companyId,
      research_focus: question || null,
      force: hasExistingDeepDives,
    })
    if (startedIds.length === 0) throw new Error('The request returned no research runs to check.')
    market.updateTabOfDeepDive(tabName, run, { deepDiveRun: { ...run, ids: startedIds } })
  } catch (failure) {
    market.updateTabOfDeepDive(tabName, run, { deepDiveRun: null, error: getErrorMessage(failure) })
  }
}
