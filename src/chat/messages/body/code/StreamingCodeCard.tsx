/*
 * Renders a card with a spinner, the language and the number of lines so far, and passes clicks to
 * `onOpen`. The code itself isn't displayed: `code` serves only for the line count, which is taken
 * again on each render.
 */
import { Badge, Spinner } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { countLines } from './splitViewContent.ts'
import './code-block.css'

interface StreamingCodeCardProps {
  code: string
  language: string
  onOpen: () => void
}

/** A card for code that is still being generated. */
export function StreamingCodeCard({ code, language, onOpen }: StreamingCodeCardProps) {
  return (
    <div className="qv-code-card qv-shape-container" data-growing="">
      <button
        type="button"
        className="qv-code-card-open"
        data-qv-shape-preserve=""
        onClick={onOpen}
      >
        <Spinner />
        <b>{language}</b>
        <Badge tone="accent">generating...</Badge>
        <span>{formatCountWithNoun(countLines(code), 'line')} so far</span>
      </button>
    </div>
  )
}
