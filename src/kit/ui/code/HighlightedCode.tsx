import { useEffect, useState } from 'react'
import {
  highlightCode,
  escapeHtml,
  getCachedHighlightedCode,
  loadSyntaxHighlighter,
} from './highlighter.ts'
import './highlighted-code.css'

interface HighlightedCodeProps {
  id?: string
  code: string
  language: string
  /**
   * Set this while the code may still grow. It is then highlighted only after a pause, and not
   * after every change.
   */
  isStreaming?: boolean | undefined
}

const HIGHLIGHT_DELAY_MS = 300

/** The `<code>` element of a code block. The code is highlighted as soon as the page has time. */
export function HighlightedCode({ id, code, language, isStreaming = false }: HighlightedCodeProps) {
  const [, setHighlighted] = useState('')
  const markup = getCachedHighlightedCode(code, language)
  useEffect(() => {
    if (markup !== null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isCanceled = false
    void loadSyntaxHighlighter().then(() => {
      // Highlight each code block in a separate event loop task, so that several blocks don't block
      // the page in one go.
      const updateHighlightedCode = () => setHighlighted(highlightCode(code, language))
      if (!isCanceled)
        timer = setTimeout(updateHighlightedCode, isStreaming ? HIGHLIGHT_DELAY_MS : 0)
    })
    return () => {
      isCanceled = true
      clearTimeout(timer)
    }
  }, [code, language, isStreaming, markup])
  return (
    <code
      id={id}
      translate="no"
      className={`hljs language-${language}`}
      dangerouslySetInnerHTML={{ __html: markup ?? escapeHtml(code) }}
    />
  )
}
