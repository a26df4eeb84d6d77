import { useId, useSyncExternalStore, type ReactNode } from 'react'
import { defaultEffect } from '../document/effects.ts'
import type { DesignElement, TextElement } from '../document/records.ts'
import { subscribeToFontLoads, getLoadedFontCount } from './fonts.ts'
import { getTextLines, measureOnCanvas } from './lines.ts'
import { getTextHeight } from './textFit.ts'

interface ObjectEffectsProps {
  object: DesignElement
  children: ReactNode
}

/** Renders the effects of an object: a shadow, a glow or a text background behind it. */
export function ObjectEffects({ object, children }: ObjectEffectsProps) {
  const id = `creative-effect-${useId()}`
  // Re-render when a font has loaded, because the text may then need more space.
  useSyncExternalStore(subscribeToFontLoads, getLoadedFontCount, getLoadedFontCount)
  const { width, height } = object
  const effects = object.effects && { ...defaultEffect(object.effects.kind), ...object.effects }
  if (effects?.kind === 'background') {
    const { padding, color, strength } = effects
    return (
      <>
        <rect
          x={-padding}
          y={-padding}
          width={width + 2 * padding}
          height={height + 2 * padding}
          fill={color}
          fillOpacity={strength}
        />
        {children}
      </>
    )
  }
  if (effects?.kind !== 'shadow' && effects?.kind !== 'glow') return children
  const isShadow = effects.kind === 'shadow'
  const [dx, dy] = isShadow ? [effects.offset_x, effects.offset_y] : [0, 0]
  // Add space around the object for the blur of its effect. Beyond three times its radius, the blur
  // is invisible.
  const margin = getStrokeOverhang(object) + 3 * effects.blur
  const [across, down] = [margin + Math.abs(dx), margin + Math.abs(dy)]
  const visibleBox = getBoxWithTextOverflow(object)
  return (
    <>
      <filter
        id={id}
        // Use pixels, because percentages don't work for a horizontal line without height.
        filterUnits="userSpaceOnUse"
        x={visibleBox.x - across}
        y={visibleBox.y - down}
        width={visibleBox.width + 2 * across}
        height={visibleBox.height + 2 * down}
        colorInterpolationFilters="sRGB"
      >
        <feGaussianBlur in="SourceAlpha" stdDeviation={effects.blur} />
        <feOffset dx={dx} dy={dy} result="offsetBlur" />
        <feFlood floodColor={effects.color} floodOpacity={effects.strength} />
        <feComposite in2="offsetBlur" operator="in" result="shadow" />
        <feMerge>
          <feMergeNode in="shadow" />
          <feMergeNode in="SourceGraphic" />
        </feMerge>
      </filter>
      <g filter={`url(#${id})`}>{children}</g>
    </>
  )
}

/** Returns how far the border or the line of an object extends beyond its box. */
const getStrokeOverhang = (object: DesignElement): number =>
  1 + Math.max(object.border?.width ?? 0, object.type === 'path' ? object.path.stroke_width : 0) / 2

/** Returns the area that an object covers. Texts can be larger than their box. */
const getBoxWithTextOverflow = (object: DesignElement) => {
  const { width, height } = object
  if (object.type !== 'text') return { x: 0, y: 0, width, height }
  const size = object.font_size || 24
  const beside = Math.max(0, getWidestLineWidth(object) - width) + size / 2
  const below = Math.max(0, getTextHeight(object, getTextLines(object).length) - height) + size / 2
  return { x: -beside, y: -size / 2, width: width + 2 * beside, height: height + below + size / 2 }
}

function getWidestLineWidth(object: TextElement): number {
  const estimateLineWidth = (line: string) => line.length * (object.font_size || 24)
  return Math.max(...getTextLines(object).map(measureOnCanvas(object) ?? estimateLineWidth))
}
