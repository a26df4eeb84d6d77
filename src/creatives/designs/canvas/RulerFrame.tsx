import { memo, type ReactNode } from 'react'
import type { DesignPage } from '../../document/records.ts'
import { editorSettings, rulerTicks, type RulerUnit } from '../../geometry/guides.ts'

interface RulerFrameProps {
  page: DesignPage
  /** Zoom of the canvas, as screen pixels for each pixel of the page. */
  scale: number
  children: ReactNode
}

export const RULER_SIZE = 24

/** Width of a digit on a ruler, in screen pixels. */
const DIGIT_WIDTH = 6

/**
 * Shows rulers above and beside the canvas. Users create guides by dragging them out of a ruler.
 */
export function RulerFrame({ page, scale, children }: RulerFrameProps) {
  const { rulers, unit, guides_locked } = editorSettings(page)
  const rulerProps = { scale, unit, isLocked: guides_locked }
  return (
    <div className="qv-canvas-frame">
      {rulers && (
        <>
          <small aria-hidden="true">{unit}</small>
          <Ruler {...rulerProps} length={page.width} guideAxis="y" />
          <Ruler {...rulerProps} length={page.height} guideAxis="x" />
        </>
      )}
      {children}
    </div>
  )
}

interface RulerProps {
  length: number
  scale: number
  unit: RulerUnit
  isLocked: boolean
  /**
   * Axis of the guides that are dragged out of this ruler. The ruler at the side makes vertical
   * guides, with the axis "x".
   */
  guideAxis: 'x' | 'y'
}

const Ruler = memo(({ length, scale, unit, isLocked, guideAxis }: RulerProps) => {
  const isTop = guideAxis === 'y'
  const size = length * scale
  return (
    <svg
      {...(isTop ? { width: size, height: RULER_SIZE } : { width: RULER_SIZE, height: size })}
      role="img"
      aria-label={`${isTop ? 'Top' : 'Side'} ruler in ${unit}`}
      data-ruler={guideAxis}
      data-locked={isLocked || undefined}
    >
      {rulerTicks(length, scale, unit).map(({ position, label }) => {
        const offset = position * scale
        const hasRoom = offset + 3 + label.length * DIGIT_WIDTH <= size
        return (
          <g key={position}>
            <path d={isTop ? `M${offset} 16V24` : `M16 ${offset}H24`} />
            {hasRoom && (
              <text
                {...(isTop
                  ? { x: offset + 3, y: 12 }
                  : { transform: `translate(12 ${offset + 3}) rotate(90)` })}
              >
                {label}
              </text>
            )}
          </g>
        )
      })}
    </svg>
  )
})
Ruler.displayName = 'Ruler'
