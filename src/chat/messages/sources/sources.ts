import { isWebAddress } from '../../../lib/urls.ts'
import { isObjectWithFields, toArrayOrEmpty } from '../../../lib/read.ts'

const iconHost = import.meta.env['VITE_FAVICON_HOST'] as string | undefined

export interface SourceLink {
  link: string
  host: string
  icon: string
  title: string | undefined
  savedAt: string | undefined
}

/**
 * Returns the web pages that an answer is based on, at most one per site. Invalid entries are left
 * out, because this data can't be trusted.
 */
export function readSourceLinks(sources: unknown): SourceLink[] {
  const seenHosts = new Set<string>()
  return toArrayOrEmpty<unknown>(sources).flatMap((source) => {
    if (!isObjectWithFields(source)) return []
    const { link, host, favicon, title, saved_at } = source
    if (!isWebAddress(link) || !isNonEmptyString(host) || seenHosts.has(host)) return []
    seenHosts.add(host)
    return {
      link,
      host,
      icon: isWebAddress(favicon) ? favicon : getFaviconUrl(host),
      title: isNonEmptyString(title) ? title : undefined,
      savedAt: isNonEmptyString(saved_at) ? saved_at : undefined,
    }
  })
}

const isNonEmptyString = (value: unknown): value is string =>
  typeof value === 'string' && value !== ''

const getFaviconUrl = (host: string) =>
  iconHost
    ? `https://${iconHost}/s2/favicons?${new URLSearchParams({ domain: host, sz: '32' })}`
    : ''
