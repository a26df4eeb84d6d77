import { useLoad } from '../../../kit/data/index.ts'
import { loadSites } from '../../blog/index.ts'

/** The company's WordPress sites. They are loaded again on each screen that lists them. */
export const useSites = (when = true) =>
  useLoad(['wordpress-sites'], loadSites, { enabled: when, reloadOn: ['websites'] })
