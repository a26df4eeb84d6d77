import { hasOrigin } from '../../../../lib/urls.ts'

const UUID = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/
const EXPORT_PATH = new RegExp(`^/api/email-forms/exports/(${UUID.source})/view/?$`, 'i')

const serviceOrigin = import.meta.env['VITE_SERVICE_ORIGIN'] as string | undefined

/**
 * Whether a URL belongs to the service: it has the origin of this page or, in the phone app, of the
 * service.
 */
export const isAppOrServiceUrl = (href: string): boolean =>
  [globalThis.location?.origin, serviceOrigin].some((origin) => origin && hasOrigin(href, origin))

/** ID of the stored file that a link downloads, or null. */
export function storedFileDownloadId(href: string): number | null {
  if (!hasOrigin(href, location.origin)) return null
  const [api, files, id, download, ...rest] = getUrlPath(href).split('/').filter(Boolean)
  const isDownload = api === 'api' && files === 'files' && download === 'download'
  const fileId = Number(id)
  return isDownload && rest.length === 0 && Number.isSafeInteger(fileId) && fileId > 0
    ? fileId
    : null
}

/**
 * If a link stands for the results of a run that collects data from emails, returns the ID of this
 * run. The results are displayed in place of the link. Otherwise, returns null.
 */
export const emailFormExportId = (href: string): string | null =>
  (isAppOrServiceUrl(href) && EXPORT_PATH.exec(getUrlPath(href))?.[1]) || null

/** ID of the conversation that a link opens, or null. */
export function getLinkedThreadId(href: string): number | null {
  const digits = href.includes('/v2/chat?thread=') && /thread=(\d+)/.exec(href)?.[1]
  return digits ? Number(digits) : null
}

const getUrlPath = (href: string) => new URL(href, location.href).pathname
