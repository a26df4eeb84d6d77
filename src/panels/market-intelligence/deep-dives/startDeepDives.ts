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
 * entered. If some of them are in `existingDives`, asks whether to repeat the research.
 */
export async function startDeepDives(
  market: Market,
  existingDives: readonly DeepDive[],
  businessIds: readonly number[],
): Promise<void> {
  const state = market.store.getState()
  const name = getSearchTabName(state)
  const { listId, researchQuestion: focus, deepDiveRun: dive } = getCurrentSearchTab(state)
  if (listId === null || (dive && !dive.ids)) return
  const selectionError = getDeepDiveSelectionError(businessIds)
  if (selectionError) return market.changeCurrentSearchTab({ error: selectionError })
  const hasExistingDives = businessIds.some((id) => findDeepDiveForBusiness(existingDives, id))
  if (hasExistingDives && !confirmAction(RERUN_QUESTION))
    return market.changeCurrentSearchTab({ showsDeepDives: true })
  const question = focus.trim()
  const description = `${getResearchCompanyName(state)}${question && ` — ${question}`}`
  if (!confirmAction(`Start deep research for ${description}?`)) return

  const run = {
    ids: null,
    listId,
    companyId: state.companyId,
    focus: question,
    note: 'Starting deep dive analysis...',
  }
  market.changeCurrentSearchTab({ deepDiveRun: run, showsDeepDives: false, error: null })
  try {
    const { deep_dive_ids: startedIds } = await startDeepDive({
      result_ids: businessIds,
      job_id: listId,
      company_id: state.companyId,
      research_focus: question || null,
      force: hasExistingDives,
    })
    if (startedIds.length === 0) throw new Error('The request returned no research runs to check.')
    market.updateTabOfDeepDive(name, run, { deepDiveRun: { ...run, ids: startedIds } })
  } catch (failure) {
    market.updateTabOfDeepDive(name, run, { deepDiveRun: null, error: getErrorMessage(failure) })
  }
}
