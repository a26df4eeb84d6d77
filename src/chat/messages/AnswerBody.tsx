import { useEffect, useState } from 'react'

import './markdown.css'

type MarkdownModule = typeof import('./Markdown.tsx')

let loaded: MarkdownModule | null = null

/** An answer's Markdown. Its renderer comes after the first load; until then the text stands as it is. */
export function AnswerBody({ text, isGrowing = false }: { text: string; isGrowing?: boolean }) {
  const [markdown, setMarkdown] = useState(loaded)
  useEffect(() => {
    if (loaded) return
    import('./Markdown.tsx').then(
      (module) => {
        loaded = module
        setMarkdown(module)
      },
      () => {},
    )
  }, [])

  if (!text) return null
  if (!markdown) return <div className="qv-md-plain">{text}</div>
  const { GrowingMarkdown, Markdown } = markdown
  return (
    <div className="qv-md">
      {isGrowing ? <GrowingMarkdown text={text} /> : <Markdown text={text} />}
    </div>
  )
}
