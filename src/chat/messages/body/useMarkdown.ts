import { useEffect, useState } from 'react'

type MarkdownModule = typeof import('./Markdown.tsx')

let loaded: MarkdownModule | null = null

/** What draws Markdown. It comes after the first load: null until then. */
export function useMarkdown(): MarkdownModule | null {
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
  return markdown
}
