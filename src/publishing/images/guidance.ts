import { useLoad, useRefreshOnWindowFocus } from '../../kit/data/index.ts'
import { createHttpClient, RequestError } from '../../lib/http.ts'
import {
  toObjectOrEmpty,
  id,
  list,
  optional,
  object,
  text,
  toTextOrEmpty,
  type Read,
} from '../../lib/read.ts'
import { readImageOptions } from './options.ts'
import { getSiteImageApiPath, type SiteProvider } from './sites.ts'

export const readImageGuidance = object({
  /** The brand kits that the user can select. */
  brands: list(object({ id, name: text })),
  /** The brand kit that matches the website's company. */
  auto_brand_id: optional(id),
  /** Default options for new images. They apply until the user changes something. */
  blog_defaults: optional(readImageOptions),
  error: text,
})

/** Brand kits and default options for the images of a website or of newsletters. */
export type ImageGuidance = Read<typeof readImageGuidance>

export interface ImageGuidanceLoad {
  /** Null until the first successful response. */
  guidance: ImageGuidance | null
  /**
   * Error message of the last request, if it has failed. `guidance` then still contains the
   * previous data.
   */
  error: string | null
  loading: boolean
  refresh: () => Promise<boolean>
}

/** Loads the brand kits and default options for a website's images. */
export const useSiteImageAllowance = (
  siteId: number | string,
  enabled = true,
  provider: SiteProvider = 'wordpress',
): ImageGuidanceLoad =>
  useImageGuidance(
    `${getSiteImageApiPath(siteId, provider)}-allowance`,
    'image_guidance',
    'this website',
    enabled,
  )

export const useNewsletterImageAllowance = (): ImageGuidanceLoad =>
  useImageGuidance(
    '/api/marketing/mailchimp/draft-designs/image-allowance',
    'guidance',
    'Newsletters',
    true,
  )

function useImageGuidance(url: string, responseField: string, siteName: string, enabled: boolean) {
  const load = useLoad(
    ['image guidance', url],
    () => loadImageGuidance(url, responseField, siteName),
    {
      enabled,
      reloadOn: ['creatives'],
    },
  )
  // Reload when the window gets the focus, because the user may have created a brand kit in another
  // tab.
  useRefreshOnWindowFocus(load.refreshInBackground, enabled)
  return {
    guidance: (enabled && load.data) || null,
    error: enabled ? load.error : null,
    loading: load.refreshing,
    refresh: load.reload,
  }
}

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Brand Kits could not be loaded',
  unreachable: 'Quorvin could not be reached. Check your connection and refresh again.',
  isSuccess: ({ success }) => success === true,
})

async function loadImageGuidance(url: string, responseField: string, siteName: string) {
  try {
    const response = await request(url, { cache: 'no-store', timeoutMs: 20_000 })
    return optional(readImageGuidance)(response[responseField])
  } catch (failure) {
    throw failure instanceof RequestError && failure.status > 0
      ? new Error(buildGuidanceErrorMessage(failure, siteName), { cause: failure })
      : failure
  }
}

/** Combines the service's error message with advice on what the user can do. */
function buildGuidanceErrorMessage(
  { message, status, body }: RequestError,
  siteName: string,
): string {
  const reference = toTextOrEmpty(toObjectOrEmpty(body)['reference'])
  const hints: Record<number, string> = {
    401: 'Sign in again, then reopen this panel.',
    403: `Your account does not have access to ${siteName}.`,
    404: 'Quorvin could not be reached. Reload the app, and contact support if this keeps happening.',
  }
  const hint = hints[status] ?? 'Try once more. If it continues, send support the reference below.'
  return `${message.replace(/\.$/, '')} (HTTP ${status}). ${hint}${reference && ` Reference: ${reference}`}`
}
