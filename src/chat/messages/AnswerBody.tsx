import { useEffect, useState } from 'react'
import './markdown.css'

type MarkdownModule = typeof import('./Markdown.tsx')

let loaded: MarkdownModule | null = null

/** Fetches what draws Markdown, which isn't part of the first load; null when it doesn't arrive. */
export async function loadMarkdown(): Promise<MarkdownModule | null> {
  loaded ??= await import('./Markdown.tsx').catch(() => null)
  return loaded
}

/** An answer's text; it stands as it is until its Markdown can be drawn. */
export function AnswerBody({ text, isGrowing = false }: { text: string; isGrowing?: boolean }) {
  const [markdown, setMarkdown] = useState(loaded)
  useEffect(() => {
    if (!markdown) void loadMarkdown().then(setMarkdown)
  }, [markdown])

  if (!text) return null
  if (!markdown) return <div className="qv-md-plain">{text}</div>
  const { GrowingMarkdown, Markdown } = markdown
  return (
    <div className="qv-md">
      {isGrowing ? <GrowingMarkdown text={text} /> : <Markdown text={text} />}
    </div>
  )
}
