import { createHttpClient } from '../../../lib/http.ts'
import { flag, optional, number, object } from '../../../lib/read.ts'
import { getLinkIfSafe, path } from '../../../lib/urls.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to check site capabilities',
})

const readCapabilities = object({
  cache_ttl_minutes: number,
  /** Whether the site has the events plugin, and where to get it. */
  events: object({ available: flag, install_url: getLinkIfSafe }),
})

/** Loads which features, such as events, the service has detected on a WordPress site. */
export const loadSiteCapabilities = (siteId: number | string, signal?: AbortSignal) =>
  request(path`/api/website-manager/wordpress/sites/${siteId}/capabilities`, {
    signal,
    read: object({ capabilities: optional(readCapabilities) }),
  })
