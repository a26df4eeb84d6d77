/*
 * Draws the guides of a page and a grid of thirds as SVG lines in page coordinates. While a guide
 * is being dragged, its live copy comes from the shared editor state and takes the place of the
 * stored one, so the page itself needn't change for the line to move. The grid of thirds is
 * switched on by its own flag in that state and lets the pointer through.
 */
import type { DesignPage, PageGuide } from '../../document/records.ts'
import { editorSettings } from '../../geometry/guides.ts'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { MARK_COLORS, NON_SCALING_STROKE } from './marks.tsx'

/**
 * Displays the guides of a page, to which objects can be aligned. Each guide has an additional
 * wider, transparent line that is easier to grab.
 */
export function GuideLines({ page }: { page: DesignPage }) {
  const { dragged, readOnly } = useOpenDesignState(({ guide, readOnly }) => ({
    dragged: guide,
    readOnly,
  }))
  const { guides, guides_locked, show_guides } = editorSettings(page)
  // A guide in mid-drag is shown even if guides are hidden, and the stored ones then appear with
  // it.
  if (!show_guides && !dragged) return null
  // A dragged guide with an unknown id has no stored entry to replace, so it's appended below.
  const isNew = dragged && !guides.some(({ id }) => id === dragged.id)
  const visibleGuides = guides.map((guide) => (guide.id === dragged?.id ? dragged : guide))
  const isFixed = guides_locked || readOnly
  return (
    <g data-editor-guides="">
      {(isNew ? [...visibleGuides, dragged] : visibleGuides).map((guide) => (
        <g key={guide.id} fill="none">
          <path
            d={getGuideLineSvgPath(guide, page)}
            stroke={MARK_COLORS.guide}
            strokeWidth={1}
            {...NON_SCALING_STROKE}
          />
          <path
            className="qv-canvas-guide"
            data-custom-guide={guide.id}
            data-axis={guide.axis}
            d={getGuideLineSvgPath(guide, page)}
            stroke="transparent"
            pointerEvents={isFixed ? 'none' : 'stroke'}
            {...NON_SCALING_STROKE}
          />
        </g>
      ))}
    </g>
  )
}

/**
 * The axis is the coordinate that stays fixed: axis "x" at 50 on a page 200 high gives "M50
 * 0V200", a vertical line.
 */
const getGuideLineSvgPath = (
  { axis, position }: PageGuide,
  { width, height }: DesignPage,
): string => (axis === 'x' ? `M${position} 0V${height}` : `M0 ${position}H${width}`)

/** Grid lines at one and two thirds of the page. */
export function ThirdsGrid({ page: { width, height } }: { page: DesignPage }) {
  const isShown = useOpenDesignState(({ thirds }) => thirds)
  if (!isShown) return null
  // On a page of 300 by 150, the lines are at x 100 and 200 and at y 50 and 100.
  const lines = [1, 2].map(
    (third) => `M${(width * third) / 3} 0V${height}M0 ${(height * third) / 3}H${width}`,
  )
  return (
    <path
      data-guide=""
      d={lines.join('')}
      stroke={MARK_COLORS.guide}
      opacity={0.5}
      pointerEvents="none"
      {...NON_SCALING_STROKE}
    />
  )
}
