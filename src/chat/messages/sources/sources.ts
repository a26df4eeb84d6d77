import { isWebAddress } from '../../../lib/urls.ts'
import { isFields, toList } from '../../../lib/read.ts'

const iconHost = import.meta.env['VITE_FAVICON_HOST'] as string | undefined

export interface SourceLink {
  link: string
  host: string
  icon: string
  title: string | undefined
  savedAt: string | undefined
}

/**
 * The web pages that an answer is based on, one per site. This data can't be trusted. It arrives in
 * several ways, but is always validated here.
 */
export function readSourceLinks(sources: unknown): SourceLink[] {
  const seenHosts = new Set<string>()
  return toList<unknown>(sources).flatMap((source) => {
    if (!isFields(source)) return []
    const { link, host, favicon, title, saved_at } = source
    if (!isWebAddress(link) || !isText(host) || seenHosts.has(host)) return []
    seenHosts.add(host)
    return {
      link,
      host,
      icon: isWebAddress(favicon) ? favicon : getPublicIconUrl(host),
      title: isText(title) ? title : undefined,
      savedAt: isText(saved_at) ? saved_at : undefined,
    }
  })
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

const getPublicIconUrl = (host: string) =>
  iconHost
    ? `https://${iconHost}/s2/favicons?${new URLSearchParams({ domain: host, sz: '32' })}`
    : ''
