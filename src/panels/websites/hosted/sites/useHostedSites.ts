import { useLoad } from '../../../../kit/data/index.ts'
import { loadHostedSites } from './hostedSites.ts'

/** The hosted websites. They are loaded again on each screen that lists them. */
export const useHostedSites = (when = true) =>
  useLoad(['hosted-sites'], loadHostedSites, { enabled: when, reloadOn: ['websites'] })
