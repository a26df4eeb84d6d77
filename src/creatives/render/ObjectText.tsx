import { useSyncExternalStore } from 'react'
import type { TextElement } from '../document/records.ts'
import { subscribeToFontLoads } from './fonts.ts'
import { getCssFontFamily, getTextLines } from './lines.ts'
import { lineColorRuns } from './textRuns.ts'

/**
 * Renders the lines of a text object. The baseline of the first line is one font size below the top
 * of the object's box.
 */
export function ObjectText({ object }: { object: TextElement }) {
  const { width, align = 'left', font_size, line_height, letter_spacing, effects } = object
  const getObjectTextLines = () => getTextLines(object)
  const lines = useSyncExternalStore(subscribeToFontLoads, getObjectTextLines, getObjectTextLines)
  const size = font_size || 24
  const [anchor, x] = ANCHORS[align] ?? ANCHORS.left
  const isHollow = effects?.kind === 'hollow'
  const isOutlined = isHollow || effects?.kind === 'outline'
  const runs = object.text_colors?.length && !isHollow ? lineColorRuns(object, lines) : null
  return (
    <text
      fill={isHollow ? 'none' : object.fill}
      {...(isOutlined && {
        stroke: effects.color,
        strokeWidth: effects.thickness,
        strokeOpacity: effects.strength,
        strokeLinejoin: 'round',
        paintOrder: 'stroke',
      })}
      fontFamily={getCssFontFamily(object)}
      fontSize={size}
      fontWeight={object.bold ? 'bold' : 'normal'}
      fontStyle={object.italic ? 'italic' : 'normal'}
      letterSpacing={letter_spacing}
      textDecoration={object.underline ? 'underline' : undefined}
      textAnchor={anchor}
      // Display repeated spaces instead of merging them, because they were included when the text
      // was measured.
      style={{ whiteSpace: 'pre' }}
    >
      {lines.map((line, row) => (
        <tspan key={row} x={x * width} y={size * (1 + row * (line_height || 1.2))}>
          {runs?.[row]
            ? runs[row].map(({ text, color }, index) => (
                <tspan key={index} fill={color}>
                  {text}
                </tspan>
              ))
            : line}
        </tspan>
      ))}
    </text>
  )
}

const ANCHORS = { left: ['start', 0], center: ['middle', 0.5], right: ['end', 1] } as const
