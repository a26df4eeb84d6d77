import { useEffect, useState } from 'react'
import { colourCode, escapeMarkup, knownColours, loadHighlighter } from './highlighter.ts'
import './coloured-code.css'

interface ColouredCodeProps {
  id?: string
  code: string
  language: string
  /** Code that grows would be coloured over and over, so it first has to stay as it is for a while. */
  mayGrow?: boolean | undefined
}

const STILL_MS = 300

/** The `code` element of a block. Its colours come as soon as the page has time for them. */
export function ColouredCode({ id, code, language, mayGrow = false }: ColouredCodeProps) {
  const [, setColoured] = useState('')
  const markup = knownColours(code, language)
  useEffect(() => {
    if (markup !== null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isGone = false
    void loadHighlighter().then(() => {
      // Each block takes its own turn.
      const colour = () => setColoured(colourCode(code, language))
      if (!isGone) timer = setTimeout(colour, mayGrow ? STILL_MS : 0)
    })
    return () => {
      isGone = true
      clearTimeout(timer)
    }
  }, [code, language, mayGrow, markup])
  return (
    <code
      id={id}
      translate="no"
      className={`hljs language-${language}`}
      dangerouslySetInnerHTML={{ __html: markup ?? escapeMarkup(code) }}
    />
  )
}
