import { isFields, listOf, textOf } from '../../../lib/read.ts'
import type { MessageSource } from '../records.ts'

/**
 * Reads the sources of an answer. Their URLs can't be trusted, so only web addresses are accepted.
 */
export function readSources(sources: unknown): MessageSource[] {
  return listOf<unknown>(sources).flatMap((source) => {
    if (!isFields(source) || !isWebLink(source['link'])) return []
    const { link, favicon } = source
    const texts = TEXTS.flatMap((name) =>
      textOf(source[name]) ? [[name, textOf(source[name])]] : [],
    )
    return [{ link, ...Object.fromEntries(texts), ...(isWebLink(favicon) && { favicon }) }]
  })
}

const TEXTS = ['title', 'host', 'saved_at']

function isWebLink(link: unknown): link is string {
  return typeof link === 'string' && URL.canParse(link) && /^https?:$/.test(new URL(link).protocol)
}
