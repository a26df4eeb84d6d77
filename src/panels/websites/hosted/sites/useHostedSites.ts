import { useLoad } from '../../../../kit/data/index.ts'
import { loadHostedSitesAndRequests } from './hostedSites.ts'

/**
 * Loads the hosted websites. They are loaded again each time the user opens a view that lists them.
 */
export const useHostedSites = ({ enabled = true } = {}) =>
  useLoad(['hosted-sites'], loadHostedSitesAndRequests, {
    enabled,
    reloadOn: ['websites'],
  })
