import { useLoad } from '../../../kit/data/index.ts'
import { loadSites } from '../../blog/index.ts'

/** Loads the company's WordPress sites. Each screen that lists them loads them again. */
export const useSites = (isEnabled = true) =>
  useLoad(['wordpress-sites'], loadSites, { enabled: isEnabled, reloadOn: ['websites'] })
