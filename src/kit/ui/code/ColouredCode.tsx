import { useEffect, useState } from 'react'
import { colourCode, escapeMarkup, knownColours, loadHighlighter } from './highlighter.ts'
import './coloured-code.css'

interface ColouredCodeProps {
  id?: string
  code: string
  language: string
  /**
   * Set this while the code may still grow. It is then highlighted only after a pause, and not
   * after every change.
   */
  mayGrow?: boolean | undefined
}

const STILL_MS = 300

/** The `<code>` element of a block. It is highlighted as soon as the page has time. */
export function ColouredCode({ id, code, language, mayGrow = false }: ColouredCodeProps) {
  const [, setColoured] = useState('')
  const markup = knownColours(code, language)
  useEffect(() => {
    if (markup !== null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isGone = false
    void loadHighlighter().then(() => {
      // Highlight each block in its own task.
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
