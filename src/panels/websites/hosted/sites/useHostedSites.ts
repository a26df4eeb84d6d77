import { useLoad } from '../../../../kit/data/index.ts'
import { loadHostedSites } from './hostedSites.ts'

/**
 * Loads the hosted websites. They are loaded again each time the user opens a view that lists them.
 */
export const useHostedSites = (isEnabled = true) =>
  useLoad(['hosted-sites'], loadHostedSites, { enabled: isEnabled, reloadOn: ['websites'] })
