/*
 * Renders the nearby search panel and connects the hooks behind it. One request runner is handed
 * to the criteria, search and visit list hooks, and its `action.busy` flag disables controls in
 * the form, the results and the visit lists alike. An opened visit list takes the place of the
 * search results, which show again once the list is closed, as long as `searchResponse` is still
 * set. A new search is passed to `confirmAndCloseList` as a callback instead of being started
 * directly.
 */
import { ErrorNotices, ProgressBar, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { BusinessSearchTypeSelect } from '../search/BusinessSearch.tsx'
import type { Mode } from '../requests.ts'
import { NearbyBusinessResults } from './NearbyBusinessResults.tsx'
import { NearbySearchForm } from './NearbySearchForm.tsx'
import { useNearbyCriteria } from './useNearbyCriteria.ts'
import { useNearbySearch } from './useNearbySearch.ts'
import { useNearbyRequestRunner } from './useNearbyRequestRunner.ts'
import { useVisitLists } from './useVisitLists.ts'
import { SavedVisitLists, OpenedVisitList } from './VisitLists.tsx'

/**
 * Search for businesses near an address. The user can save the results, to visit the businesses or
 * to research them further.
 */
export function NearbyBusinessSearch({ mode }: { mode: Mode }) {
  // Shared by everything below, so that only one request is running at a time.
  const runner = useNearbyRequestRunner()
  const criteria = useNearbyCriteria(mode, runner)
  // Reads the criteria as well as the runner, so `useNearbyCriteria` has to be called first.
  const search = useNearbySearch(mode, criteria, runner)
  const visitLists = useVisitLists(runner)
  const { action, progressText } = runner
  const { foundPlaces, searchCount, searchResponse } = search
  // The text depends on `searchResponse` and not on the number of places, so a response without
  // any places still gives a text to announce.
  useAnnounceStateChange(
    searchCount,
    searchResponse && `${formatCountWithNoun(foundPlaces.length, 'business', 'businesses')} found.`,
  )
  return (
    <>
      <div className="qv-market-search">
        <BusinessSearchTypeSelect />
        <NearbySearchForm
          criteria={criteria}
          search={search}
          busy={action.busy}
          // The results replace an opened visit list.
          onSearch={() => visitLists.confirmAndCloseList(() => search.startSearch())}
        />
      </div>
      <ErrorNotices loadState={criteria.config} actionRunner={action} />
      <ErrorNotices loadState={visitLists.savedLists} />
      {progressText && (
        <div className="qv-market-progress" role="status" aria-label={progressText}>
          <div>
            {progressText}
            <ProgressBar label={progressText} value={null} />
          </div>
        </div>
      )}
      {visitLists.openedList ? (
        <OpenedVisitList
          key={`${visitLists.openedList.id} ${visitLists.page}`}
          visitLists={visitLists}
          busy={action.busy}
        />
      ) : (
        searchResponse && (
          <NearbyBusinessResults
            search={search}
            busy={action.busy}
            onSaveAsVisitList={visitLists.saveAsVisitList}
            onSaveAsResearch={search.saveAsResearch}
          />
        )
      )}
      <SavedVisitLists visitLists={visitLists} busy={action.busy} />
    </>
  )
}
