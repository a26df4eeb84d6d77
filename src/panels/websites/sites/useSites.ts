import { useLoad } from '../../../kit/data/index.ts'
import { loadSites } from '../../blog/index.ts'

/** The company's WordPress sites: each screen that lists them asks anew. */
export const useSites = (when = true) =>
  useLoad(['wordpress-sites'], loadSites, { when, reloadOn: ['websites'] })
