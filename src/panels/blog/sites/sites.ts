import { patchLatestRecord } from '../../../kit/data/index.ts'
import { createHttpClient, RequestError, replaceErrorMessage } from '../../../lib/http.ts'
import { anyId, optional, number, oneOf, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readImageOptions, type ImageOptions } from '../../../publishing/index.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Connection failed',
})
const idempotentRequest = createIdempotentClient(request)

/**
 * The values that connect a WordPress site. The password is an application password, which
 * WordPress generates. The service never returns it.
 */
export interface SiteConnectionForm {
  site_name: string
  site_url: string
  wp_username: string
  wp_app_password: string
}

export async function testBlogSiteConnection({ site_name: _, ...connection }: SiteConnectionForm) {
  try {
    await request('/admin/blog-manager/test-connection', {
      method: 'POST',
      json: connection,
      isSuccess: ({ success }) => success === true,
      fallbackMessage: 'Unknown error',
      unreadable: 'Test failed',
    })
  } catch (failure) {
    // "http" stands for an error status, and "refused" for a response without `success: true`.
    const hasErrorResponse =
      failure instanceof RequestError && ['http', 'refused'].includes(failure.kind)
    throw hasErrorResponse
      ? replaceErrorMessage(failure, `Connection failed: ${failure.message}`)
      : failure
  }
}

export const connectBlogSite = (connection: SiteConnectionForm) =>
  idempotentRequest.create('/admin/blog-manager/sites', { json: connection })

/** Creates a reader for the width or height of an image. Replaces 0 with the default. */
const createImageSizeReader = (defaultSize: number) => (value: unknown) =>
  number(value) || defaultSize

export type SiteSettings = Read<typeof readSettings>
const readSettings = object({
  id: anyId,
  site_name: text,
  site_url: text,
  content_format: oneOf('gutenberg', 'html'),
  default_status: oneOf('draft', 'publish'),
  company_context: text,
  forbidden_claims: text,
  sample_post_url: text,
  featured_image_width: createImageSizeReader(1200),
  featured_image_height: createImageSizeReader(630),
  style_config: object({ blog_image: optional(readImageOptions) }),
})

export const loadBlogSiteSettings = async (siteId: number | string, signal?: AbortSignal) => {
  const { site } = await request(path`/admin/blog-manager/sites/${siteId}`, {
    signal,
    read: object({ site: readSettings }),
    fallbackMessage: 'Failed to load site',
  })
  return site
}

/** The editable settings of a site's blog. */
export interface SettingsForm extends Omit<SiteSettings, 'id' | 'site_url' | 'style_config'> {
  /** Settings for the images of future blog posts. Null until the user has chosen some. */
  images: ImageOptions | null
  /** The new WordPress password. Empty unless the user enters one. */
  password: string
}

export const getSiteSettingsFormValues = (site: SiteSettings): SettingsForm => ({
  site_name: site.site_name,
  content_format: site.content_format,
  default_status: site.default_status,
  company_context: site.company_context,
  forbidden_claims: site.forbidden_claims,
  sample_post_url: site.sample_post_url,
  featured_image_width: site.featured_image_width,
  featured_image_height: site.featured_image_height,
  images: site.style_config.blog_image,
  password: '',
})

/**
 * Saves the changed settings of a site. The service only accepts all settings together, so the
 * others are loaded first. Returns the saved settings, without the password.
 */
export const updateBlogSiteSettings = (
  siteId: number | string,
  changed: Partial<SettingsForm>,
): Promise<SettingsForm> =>
  patchLatestRecord({
    loadLatest: async () => getSiteSettingsFormValues(await loadBlogSiteSettings(siteId)),
    changes: changed,
    save: async (latestSettings) => {
      const { images, password, ...settings } = latestSettings
      await request(path`/admin/blog-manager/sites/${siteId}`, {
        method: 'PATCH',
        json: {
          ...settings,
          ...(images && { blog_image_options: images }),
          ...(password.trim() && { wp_app_password: password.trim() }),
        },
        fallbackMessage: 'Save failed',
      })
      return { ...latestSettings, password: '' }
    },
  })

export const deleteBlogSite = (siteId: number | string) =>
  request(path`/admin/blog-manager/sites/${siteId}`, {
    method: 'DELETE',
    fallbackMessage: 'Delete failed',
  })
