import { memo, useLayoutEffect, useMemo, useRef, type ReactNode, type UIEvent } from 'react'
import { HighlightedCode } from '../../../../kit/ui/index.ts'
import { countLines } from '../code/splitViewContent.ts'

interface CodeViewProps {
  code: string
  language: string
  /** Whether the code is still being generated. It gets syntax highlighting when it's finished. */
  isStreaming: boolean
}

/** Code with line numbers. */
export function SplitViewCode({ code, language, isStreaming }: CodeViewProps) {
  const view = useRef<HTMLDivElement>(null)
  const isAtEnd = useRef(true)
  useLayoutEffect(() => {
    if (isStreaming && isAtEnd.current) view.current?.scrollTo({ top: view.current.scrollHeight })
  }, [code, isStreaming])
  const handleScroll = ({ currentTarget: { scrollHeight, clientHeight, scrollTop } }: UIEvent) => {
    isAtEnd.current = scrollHeight - clientHeight - scrollTop < END_TOLERANCE
  }
  return (
    <div ref={view} className="qv-code-view" onScroll={handleScroll}>
      {isStreaming ? (
        <StreamingCodeText code={code} />
      ) : (
        <NumberedLines first={1} count={countLines(code)}>
          <HighlightedCode code={code} language={language} />
        </NumberedLines>
      )}
    </div>
  )
}

/**
 * If the user has scrolled to within this distance of the end, in pixels, the view keeps scrolling
 * as new code arrives.
 */
const END_TOLERANCE = 20

/**
 * Number of code lines that each component renders. While code is being generated, only the last
 * component re-renders.
 */
const LINES_PER_PART = 50

function StreamingCodeText({ code }: { code: string }) {
  const parts = useMemo(() => {
    const lines = code.split('\n')
    return Array.from({ length: Math.ceil(lines.length / LINES_PER_PART) }, (_, index) =>
      lines.slice(index * LINES_PER_PART, (index + 1) * LINES_PER_PART).join('\n'),
    )
  }, [code])
  return parts.map((text, index) => <CodePart key={index} index={index} text={text} />)
}

const CodePart = memo(function Part({ index, text }: { index: number; text: string }) {
  return (
    <NumberedLines first={index * LINES_PER_PART + 1} count={countLines(text)}>
      <code>{text}</code>
    </NumberedLines>
  )
})

interface NumberedProps {
  first: number
  count: number
  children: ReactNode
}

const NumberedLines = ({ first, count, children }: NumberedProps) => (
  <pre>
    <span className="qv-code-lines" aria-hidden>
      {Array.from({ length: count }, (_, index) => first + index).join('\n')}
    </span>
    {children}
  </pre>
)
