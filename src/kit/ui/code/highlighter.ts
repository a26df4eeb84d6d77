import type { HLJSApi } from 'highlight.js'
import { createLruCache } from '../../../lib/lruCache.ts'

declare global {
  interface Window {
    /** The syntax highlighter, once it has loaded. The whole page shares it. */
    hljs?: HLJSApi
  }
}

/** Prefix for the class names of highlighted code. */
const PREFIX = 'qv-code-'
/** Maximum number of characters to highlight. Highlighting longer code would block the page. */
const MAX_LENGTH = 200_000

let loading: Promise<unknown> | undefined
const highlightedCode = createLruCache<string>(200)
const getCodeCacheKey = (code: string, language: string) => `${language}\n${code}`

/** Loads the highlighter when first needed. Never rejects: code is readable without it. */
export function loadSyntaxHighlighter(): Promise<unknown> {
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

/**
 * Returns the highlighted HTML of code if it is cached, or the plain code as HTML if it is too long
 * to highlight. Otherwise, returns null.
 */
export const getCachedHighlightedCode = (code: string, language: string): string | null =>
  code.length > MAX_LENGTH
    ? escapeHtml(code)
    : (highlightedCode.get(getCodeCacheKey(code, language)) ?? null)

/** Returns the HTML of highlighted code. If the language is unknown, it is guessed. */
export function highlightCode(code: string, language: string): string {
  const key = getCodeCacheKey(code, language)
  return (
    highlightedCode.get(key) ?? highlightedCode.set(key, highlightCodeWithoutCache(code, language))
  )
}

function highlightCodeWithoutCache(code: string, languageName: string): string {
  const { hljs } = window
  if (!hljs) return escapeHtml(code)
  try {
    // To guess the language, the highlighter has to try all languages. Only use the beginning of
    // the code for this, because it's slow.
    const language = hljs.getLanguage(languageName)
      ? languageName
      : (hljs.highlightAuto(code.slice(0, 500)).language ?? 'plaintext')
    return hljs.highlight(code, { language, ignoreIllegals: true }).value
  } catch {
    return escapeHtml(code)
  }
}

export const escapeHtml = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
