import type { HLJSApi } from 'highlight.js'
import { createLruCache } from '../../../lib/lruCache.ts'

declare global {
  interface Window {
    /** Colours code, for the whole page. */
    hljs?: HLJSApi
  }
}

/** Class names of coloured words begin with it. */
const PREFIX = 'qv-code-'
/** Longer code stays plain: colouring it would hold up the page. */
const MAX_LENGTH = 200_000

let loading: Promise<unknown> | undefined
const coloured = createLruCache<string>(200)
const keyOf = (code: string, language: string) => `${language}\n${code}`

/** Loads the highlighter when it is needed first. It never rejects: without it code is plain. */
export function loadHighlighter(): Promise<unknown> {
  if (window.hljs) return Promise.resolve()
  loading ??= import('highlight.js/lib/common').then(
    ({ default: highlighter }) => {
      highlighter.configure({ classPrefix: PREFIX })
      window.hljs = highlighter
    },
    () => {
      loading = undefined
    },
  )
  return loading
}

/** The markup of code that was coloured before or stays plain, else null. */
export const knownColours = (code: string, language: string): string | null =>
  code.length > MAX_LENGTH ? escapeMarkup(code) : (coloured.get(keyOf(code, language)) ?? null)

/** Colours code by its language, or by the one that it looks like. */
export function colourCode(code: string, language: string): string {
  const key = keyOf(code, language)
  return coloured.get(key) ?? coloured.set(key, highlight(code, language))
}

function highlight(code: string, named: string): string {
  const { hljs } = window
  if (!hljs) return escapeMarkup(code)
  try {
    // All languages have to be tried for a guess, so it sees the beginning alone.
    const language = hljs.getLanguage(named)
      ? named
      : (hljs.highlightAuto(code.slice(0, 500)).language ?? 'plaintext')
    return hljs.highlight(code, { language, ignoreIllegals: true }).value
  } catch {
    return escapeMarkup(code)
  }
}

export const escapeMarkup = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
