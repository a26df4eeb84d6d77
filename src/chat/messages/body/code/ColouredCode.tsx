import { useEffect, useState } from 'react'
import { colourCode, escapeMarkup, knownColours, loadHighlighter } from './highlighter.ts'
import './coloured-code.css'

interface ColouredCodeProps {
  /** Finished code: what still grows would be coloured over and over. */
  code: string
  language: string
}

/** The `code` element of a block. Its colours come as soon as the page has time for them. */
export function ColouredCode({ code, language }: ColouredCodeProps) {
  const [, setColoured] = useState('')
  const markup = knownColours(code, language)
  useEffect(() => {
    if (markup !== null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isGone = false
    void loadHighlighter().then(() => {
      // Each block takes its own turn.
      if (!isGone) timer = setTimeout(() => setColoured(colourCode(code, language)))
    })
    return () => {
      isGone = true
      clearTimeout(timer)
    }
  }, [code, language, markup])
  return (
    <code
      className={`hljs language-${language}`}
      dangerouslySetInnerHTML={{ __html: markup ?? escapeMarkup(code) }}
    />
  )
}
