import { isObjectWithFields, toArrayOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import type { MessageSource } from '../records.ts'

/**
 * Reads the sources of an answer. Their URLs can't be trusted, so only web addresses are accepted.
 */
export function readMessageSources(sources: unknown): MessageSource[] {
  return toArrayOrEmpty<unknown>(sources).flatMap((source) => {
    if (!isObjectWithFields(source) || !isWebLink(source['link'])) return []
    const { link, favicon } = source
    const texts = TEXT_FIELDS.flatMap((name) =>
      toTextOrEmpty(source[name]) ? [[name, toTextOrEmpty(source[name])]] : [],
    )
    return [{ link, ...Object.fromEntries(texts), ...(isWebLink(favicon) && { favicon }) }]
  })
}

const TEXT_FIELDS = ['title', 'host', 'saved_at']

function isWebLink(link: unknown): link is string {
  return typeof link === 'string' && URL.canParse(link) && /^https?:$/.test(new URL(link).protocol)
}
