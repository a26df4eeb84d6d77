import { useLoad } from '../../../kit/data/index.ts'
import { loadAreaDetails, type ZipArea } from './areas.ts'

/**
 * Loads what a comparison doesn't contain about an area. Collapsed areas only need an overview, so
 * all details are loaded when the user opens the area.
 */
export function useAreaDetails(area: ZipArea, researchId: number, hasBeenOpened: boolean) {
  const { zip } = area
  const hasOverview = Boolean(area.place?.label && area.profile)
  const overviewLoad = useLoad(
    ['market area overview', researchId, zip],
    (signal) => loadAreaDetails(researchId, zip, 'overview', signal),
    { enabled: !hasOverview && !hasBeenOpened },
  )
  const detailsLoad = useLoad(
    ['market area details', researchId, zip],
    (signal) => loadAreaDetails(researchId, zip, 'all', signal),
    { enabled: hasBeenOpened },
  )
  // The details include the overview, so its error no longer matters once they have loaded.
  const overviewError = detailsLoad.data ? null : overviewLoad.error
  return {
    place: detailsLoad.data?.place ?? overviewLoad.data?.place ?? area.place,
    profile: detailsLoad.data?.profile ?? overviewLoad.data?.profile ?? area.profile,
    isLoading: overviewLoad.loading || detailsLoad.loading,
    error: detailsLoad.error || overviewError,
    detailsLoad,
  }
}
