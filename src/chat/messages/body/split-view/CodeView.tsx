import { memo, useLayoutEffect, useMemo, useRef, type ReactNode, type UIEvent } from 'react'
import { ColouredCode } from '../../../../kit/ui/index.ts'
import { countLines } from '../code/splitViewContent.ts'

interface CodeViewProps {
  code: string
  language: string
  /** The code is still being generated. It gets syntax highlighting when it's finished. */
  isGrowing: boolean
}

/** Code with line numbers. */
export function CodeView({ code, language, isGrowing }: CodeViewProps) {
  const view = useRef<HTMLDivElement>(null)
  const isAtEnd = useRef(true)
  useLayoutEffect(() => {
    if (isGrowing && isAtEnd.current) view.current?.scrollTo({ top: view.current.scrollHeight })
  }, [code, isGrowing])
  const look = ({ currentTarget: { scrollHeight, clientHeight, scrollTop } }: UIEvent) => {
    isAtEnd.current = scrollHeight - clientHeight - scrollTop < NEAR
  }
  return (
    <div ref={view} className="qv-code-view" onScroll={look}>
      {isGrowing ? (
        <GrowingCode code={code} />
      ) : (
        <Numbered first={1} count={countLines(code)}>
          <ColouredCode code={code} language={language} />
        </Numbered>
      )}
    </div>
  )
}

/** Distance to the end at which the view still counts as being there, in pixels. */
const NEAR = 20

/**
 * Number of lines per component. While code is being generated, only the last component re-renders.
 */
const LINES_IN_PART = 50

function GrowingCode({ code }: { code: string }) {
  const parts = useMemo(() => {
    const lines = code.split('\n')
    return Array.from({ length: Math.ceil(lines.length / LINES_IN_PART) }, (_, index) =>
      lines.slice(index * LINES_IN_PART, (index + 1) * LINES_IN_PART).join('\n'),
    )
  }, [code])
  return parts.map((text, index) => <Part key={index} index={index} text={text} />)
}

const Part = memo(function Part({ index, text }: { index: number; text: string }) {
  return (
    <Numbered first={index * LINES_IN_PART + 1} count={countLines(text)}>
      <code>{text}</code>
    </Numbered>
  )
})

interface NumberedProps {
  first: number
  count: number
  children: ReactNode
}

const Numbered = ({ first, count, children }: NumberedProps) => (
  <pre>
    <span className="qv-code-lines" aria-hidden>
      {Array.from({ length: count }, (_, index) => first + index).join('\n')}
    </span>
    {children}
  </pre>
)
