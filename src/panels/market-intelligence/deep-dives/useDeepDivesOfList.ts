import { useMemo } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { loadSavedDeepDives } from '../requests.ts'
import type { DeepDiveRun } from '../search/searchTab.ts'
import { useMarketState, useSearchTabState } from '../useMarket.ts'
import { filterDeepDivesByCompany, filterDeepDivesByQuestion } from './deepDives.ts'

const NONE: readonly never[] = []

/**
 * Loads the deep dives (detailed research) into businesses of a list. `companyDeepDives` are those
 * for the current company, and `deepDives` only those that also answer the current research
 * question.
 */
export function useDeepDivesOfList(listId: number) {
  const companyId = useMarketState((state) => state.companyId)
  const researchQuestion = useSearchTabState((searchTab) => searchTab.researchQuestion)
  const deepDivesLoad = useLoad(['market dives', listId, companyId], () =>
    loadSavedDeepDives(listId, companyId),
  )
  const companyDeepDives = useMemo(
    () => filterDeepDivesByCompany(deepDivesLoad.data ?? NONE, companyId),
    [deepDivesLoad.data, companyId],
  )
  const deepDives = useMemo(
    () => filterDeepDivesByQuestion(companyDeepDives, researchQuestion),
    [companyDeepDives, researchQuestion],
  )
  return { deepDivesLoad, companyDeepDives, deepDives }
}

/**
 * Returns the running deep dive if it belongs to the displayed list, company and research question.
 * Announces to screen readers when it has finished.
 */
export function useRunningDeepDive(listId: number): DeepDiveRun | null {
  const companyId = useMarketState((state) => state.companyId)
  const run = useSearchTabState((searchTab) => searchTab.deepDiveRun)
  const question = useSearchTabState((searchTab) => searchTab.researchQuestion.trim())
  const belongsToDisplayedList =
    run?.listId === listId && run.companyId === companyId && run.researchQuestion === question
  const displayedRun = belongsToDisplayedList ? run : null

  const showsDeepDives = useSearchTabState((searchTab) => searchTab.showsDeepDives)
  const hasFailed = useSearchTabState((searchTab) => searchTab.error !== null)
  const hasFinished = !displayedRun && showsDeepDives && !hasFailed
  useAnnounceStateChange(displayedRun !== null, hasFinished && 'Deep research finished.')
  return displayedRun
}
