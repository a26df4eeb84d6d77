import { path } from '../../lib/urls.ts'

/** A connected WordPress site, or one that is hosted here. */
export type SiteProvider = 'wordpress' | 'qv-sites'

/** Returns the path for generating a website's images. */
export const imagePath = (siteId: number | string, provider: SiteProvider): string =>
  provider === 'wordpress'
    ? path`/api/website-manager/wordpress/sites/${siteId}/image`
    : path`/api/website-manager/qv-sites/${siteId}/workspace/image`
