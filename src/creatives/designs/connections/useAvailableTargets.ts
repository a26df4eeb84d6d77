import { useLoad, useProjectLabelFormatter } from '../../../kit/data/index.ts'
import { loadAvailableTargets, type AvailableTargets } from './designCopies.ts'

/**
 * Loads the places to which a design can be copied. Projects with the same name also show their
 * company, so that the user doesn't choose the wrong one: all its members would see the copy
 * immediately.
 */
export function useAvailableTargets() {
  const load = useLoad(['creative destinations'], loadAvailableTargets)
  const { project: projects = [] } = load.data ?? {}
  const getProjectLabel = useProjectLabelFormatter(projects)
  const data: AvailableTargets | undefined = load.data && {
    ...load.data,
    project: projects.map((project) => ({ ...project, name: getProjectLabel(project) })),
  }
  return { ...load, data }
}
