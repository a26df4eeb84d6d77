import { Skeleton } from '../../../../kit/ui/index.ts'

interface PagePreviewProps {
  /** The page's markup. */
  source: string
  title: string
  /** The conversation that it belongs to. */
  threadId: number | null
  /** It is still being written: nothing is shown of it yet. */
  streaming: boolean
}

/** How a page from an answer looks. Nothing in it runs, and it reaches nothing outside of itself. */
export function PagePreview({ source, title, streaming }: PagePreviewProps) {
  if (streaming) return <Skeleton />
  return <iframe title={title} sandbox="" referrerPolicy="no-referrer" srcDoc={RULES + source} />
}

/** In front of the page, so that they hold for all of it. */
const RULES = `<!DOCTYPE html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:">`
