import type { CSSProperties, ReactNode } from 'react'
import {
  ResizeHandle,
  Section,
  useElementWidth,
  useResizableStoredWidth,
} from '../../kit/ui/index.ts'
import './resizable-inspector.css'

interface ResizableInspectorProps {
  /** Identifies the account and user for whom the width of the inspector is stored. */
  scope: string
  label?: string
  className?: string
  /**
   * Title of the inspector. If it is set, the inspector is collapsible when it is below the work
   * area.
   */
  title?: ReactNode
  children: readonly [work: ReactNode, inspector: ReactNode]
}

const DEFAULT_WIDTH = 300
const PREFERRED_MIN_WIDTH = 220
const MIN_WIDTH = 160
const MAX_WIDTH = 520
/** Minimum width of the work area beside the inspector, in pixels. */
const MIN_WORK_WIDTH = 288
/**
 * If the panel is narrower than this, in pixels, the inspector (the controls beside the work area)
 * moves below it. A collapsible inspector moves there earlier.
 */
const MIN_SPLIT_WIDTH = MIN_WORK_WIDTH + MIN_WIDTH
const MIN_COLLAPSIBLE_SPLIT_WIDTH = 620

/**
 * The work area with its controls beside it. The user can resize the controls, and their width is
 * stored. On narrow panels, they are below the work area.
 */
export function ResizableInspector(props: ResizableInspectorProps) {
  const { scope, label = 'Design controls', className, title, children } = props
  const container = useElementWidth()
  const maxWidth = Math.max(
    MIN_WIDTH,
    Math.min(MAX_WIDTH, Math.floor(container.width - MIN_WORK_WIDTH)),
  )
  const limits = {
    initial: DEFAULT_WIDTH,
    min: Math.min(PREFERRED_MIN_WIDTH, maxWidth),
    max: maxWidth,
  }
  const { width, ...edge } = useResizableStoredWidth(`qv_creative_inspector_width_${scope}`, limits)
  const [work, inspector] = children
  const isBelow = container.width < (title ? MIN_COLLAPSIBLE_SPLIT_WIDTH : MIN_SPLIT_WIDTH)
  return (
    <div className="qv-inspector-split" data-below={isBelow || undefined}>
      <div
        ref={container.ref}
        className={className}
        style={{ '--qv-inspector-width': `${width}px` } as CSSProperties}
      >
        <div>{work}</div>
        <div role="group" aria-label={label}>
          <div>{isBelow && title ? <Section title={title}>{inspector}</Section> : inspector}</div>
          {!isBelow && (
            <ResizeHandle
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
