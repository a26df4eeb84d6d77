import { createClient } from '../../../lib/http.ts'
import { flag, maybe, number, record } from '../../../lib/read.ts'
import { linkAddress, path } from '../../../lib/urls.ts'

const request = createClient({ errors: ['error'], fallback: 'Failed to check site capabilities' })

const readCapabilities = record({
  cache_ttl_minutes: number,
  /** Whether the site has the plugin for events, and where that can be had. */
  events: record({ available: flag, install_url: linkAddress }),
})

/** What the service has found on a WordPress site. */
export const loadCapabilities = (siteId: number | string, signal?: AbortSignal) =>
  request(path`/api/website-manager/wordpress/sites/${siteId}/capabilities`, {
    signal,
    read: record({ capabilities: maybe(readCapabilities) }),
  })
