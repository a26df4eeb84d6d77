import type { CSSProperties, ReactNode } from 'react'
import { ResizeEdge, Section, useElementWidth, useStoredWidth } from '../../kit/ui/index.ts'
import './resizable-inspector.css'

interface ResizableInspectorProps {
  /** Whose width it is: account and user. */
  scope: string
  label?: string
  className?: string
  /** With it the inspector folds away where it is below the work. */
  title?: ReactNode
  children: readonly [work: ReactNode, inspector: ReactNode]
}

const DEFAULT_WIDTH = 300
const MIN = 220
const MIN_WIDTH = 160
const MAX_WIDTH = 520
/** What the work keeps for itself. */
const WORK = 288
/** With less than this for both, the inspector is below the work: sooner, if it folds away there. */
const BESIDE = WORK + MIN_WIDTH
const BESIDE_FOLDING = 620

/** The work with its controls beside it, in a width that the user finds again; below it where it is narrow. */
export function ResizableInspector(props: ResizableInspectorProps) {
  const { scope, label = 'Design controls', className, title, children } = props
  const box = useElementWidth()
  const most = Math.max(MIN_WIDTH, Math.min(MAX_WIDTH, Math.floor(box.width - WORK)))
  const limits = { initial: DEFAULT_WIDTH, min: Math.min(MIN, most), max: most }
  const { width, ...edge } = useStoredWidth(`qv_creative_inspector_width_${scope}`, limits)
  const [work, inspector] = children
  const isBelow = box.width < (title ? BESIDE_FOLDING : BESIDE)
  return (
    <div className="qv-inspector-split" data-below={isBelow || undefined}>
      <div
        ref={box.ref}
        className={className}
        style={{ '--qv-inspector-width': `${width}px` } as CSSProperties}
      >
        <div>{work}</div>
        <div role="group" aria-label={label}>
          <div>{isBelow && title ? <Section title={title}>{inspector}</Section> : inspector}</div>
          {!isBelow && (
            <ResizeEdge
              label={`Resize ${label.toLowerCase()}`}
              width={width}
              {...limits}
              {...edge}
            />
          )}
        </div>
      </div>
    </div>
  )
}
