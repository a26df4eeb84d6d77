import { useLoad } from '../../../../kit/data/index.ts'
import { loadHostedSites } from './hostedSites.ts'

/** The websites that the service runs: each screen that lists them asks anew. */
export const useHostedSites = (when = true) =>
  useLoad(['hosted-sites'], loadHostedSites, { when, reloadOn: ['websites'] })
