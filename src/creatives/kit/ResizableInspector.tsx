import type { CSSProperties, ReactNode } from 'react'
import { ResizeEdge, useElementWidth, useStoredWidth } from '../../kit/ui/index.ts'
import './resizable-inspector.css'

interface ResizableInspectorProps {
  /** Whose width it is: account and user. */
  scope: string
  label?: string
  className?: string
  children: readonly [work: ReactNode, inspector: ReactNode]
}

const USUAL = 300
const LEAST = 220
const NARROWEST = 160
const WIDEST = 520
/** What the work keeps for itself. */
const WORK = 288

/** The work with its controls beside it, in a width that the user finds again; below it where it is narrow. */
export function ResizableInspector(props: ResizableInspectorProps) {
  const { scope, label = 'Design controls', className, children } = props
  const box = useElementWidth()
  const most = Math.max(NARROWEST, Math.min(WIDEST, Math.floor(box.width - WORK)))
  const limits = { usual: USUAL, least: Math.min(LEAST, most), most }
  const { width, ...edge } = useStoredWidth(`qv_creative_inspector_width_${scope}`, limits)
  const [work, inspector] = children
  return (
    <div className="qv-inspector-split">
      <div
        ref={box.ref}
        className={className}
        style={{ '--qv-inspector-width': `${width}px` } as CSSProperties}
      >
        <div>{work}</div>
        <div role="group" aria-label={label}>
          <div>{inspector}</div>
          <ResizeEdge label={`Resize ${label.toLowerCase()}`} width={width} {...limits} {...edge} />
        </div>
      </div>
    </div>
  )
}
