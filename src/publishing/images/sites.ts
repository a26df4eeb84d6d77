import { path } from '../../lib/urls.ts'

/** Type of a website: a connected WordPress site, or a site that Quorvin hosts. */
export type SiteProvider = 'wordpress' | 'qv-sites'

/** Returns the API path for generating images for a website. */
export const getSiteImageApiPath = (siteId: number | string, provider: SiteProvider): string =>
  provider === 'wordpress'
    ? path`/api/website-manager/wordpress/sites/${siteId}/image`
    : path`/api/website-manager/qv-sites/${siteId}/workspace/image`
