import { confirmAction } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import type { Market } from '../createMarket.ts'
import type { DeepDive } from '../records.ts'
import { startDeepDive } from '../requests.ts'
import { currentSlot, perspectiveOf, slotNameOf } from '../state.ts'
import { complaintAbout, diveOf } from './dives.ts'

const AGAIN =
  'Some selected businesses already have deep dives. Re-run analysis with fresh data? (Cancel to view existing results)'

/**
 * Starts deep dives into businesses of the opened list, using the question that the user has typed.
 * `known` contains the existing deep dives for it.
 */
export async function startDive(
  market: Market,
  known: readonly DeepDive[],
  ids: readonly number[],
): Promise<void> {
  const state = market.store.getState()
  const name = slotNameOf(state)
  const { listId, focus, dive } = currentSlot(state)
  if (listId === null || (dive && !dive.ids)) return
  const complaint = complaintAbout(ids)
  if (complaint) return market.change({ error: complaint })
  const isKnown = ids.some((id) => diveOf(known, id))
  if (isKnown && !confirmAction(AGAIN)) return market.change({ showsDives: true })
  const question = focus.trim()
  const about = `${perspectiveOf(state)}${question && ` — ${question}`}`
  if (!confirmAction(`Start deep research for ${about}?`)) return

  const run = {
    ids: null,
    listId,
    companyId: state.companyId,
    focus: question,
    note: 'Starting deep dive analysis...',
  }
  market.change({ dive: run, showsDives: false, error: null })
  try {
    const { deep_dive_ids: started } = await startDeepDive({
      result_ids: ids,
      job_id: listId,
      company_id: state.companyId,
      research_focus: question || null,
      force: isKnown,
    })
    if (started.length === 0) throw new Error('The request returned no research runs to check.')
    market.updateDive(name, run, { dive: { ...run, ids: started } })
  } catch (failure) {
    market.updateDive(name, run, { dive: null, error: messageOf(failure) })
  }
}
