import { useLoad } from '../../../kit/data/index.ts'
import { loadBlogSites } from '../../blog/index.ts'

/**
 * Loads the company's WordPress sites. They are loaded again each time the user opens a view that
 * lists them.
 */
export const useWordPressSites = ({ enabled = true } = {}) =>
  useLoad(['wordpress-sites'], loadBlogSites, { enabled, reloadOn: ['websites'] })
