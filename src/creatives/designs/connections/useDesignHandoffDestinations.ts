import { useLoad, useProjectLabelFormatter } from '../../../kit/data/index.ts'
import { loadDesignHandoffDestinations, type Destinations } from './handoffs.ts'

/**
 * Loads the places to which a design can be copied. Projects with the same name also show their
 * company, so that the user doesn't choose the wrong one: all its members would see the copy
 * immediately.
 */
export function useDesignHandoffDestinations() {
  const load = useLoad(['creative destinations'], loadDesignHandoffDestinations)
  const { project = [] } = load.data ?? {}
  const getProjectLabel = useProjectLabelFormatter(project)
  const data: Destinations | undefined = load.data && {
    ...load.data,
    project: project.map((place) => ({ ...place, name: getProjectLabel(place) })),
  }
  return { ...load, data }
}
