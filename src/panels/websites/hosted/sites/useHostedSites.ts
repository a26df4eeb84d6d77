import { useLoad } from '../../../../kit/data/index.ts'
import { loadHostedSites } from './hostedSites.ts'

/** Loads the hosted websites. Each screen that lists them loads them again. */
export const useHostedSites = (isEnabled = true) =>
  useLoad(['hosted-sites'], loadHostedSites, { enabled: isEnabled, reloadOn: ['websites'] })
