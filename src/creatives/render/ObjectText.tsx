import { useSyncExternalStore } from 'react'
import type { TextElement } from '../document/records.ts'
import { followFonts } from './fonts.ts'
import { fontFamily, linesOf } from './lines.ts'

/** Its first line stands one font size below the top of the box. */
export function ObjectText({ object }: { object: TextElement }) {
  const { width, align = 'left', font_size, line_height, letter_spacing } = object
  const readLines = () => linesOf(object)
  const lines = useSyncExternalStore(followFonts, readLines, readLines)
  const size = font_size || 24
  const [anchor, x] = ANCHORS[align] ?? ANCHORS.left
  return (
    <text
      fill={object.fill}
      fontFamily={fontFamily(object)}
      fontSize={size}
      fontWeight={object.bold ? 'bold' : 'normal'}
      fontStyle={object.italic ? 'italic' : 'normal'}
      letterSpacing={letter_spacing}
      textDecoration={object.underline ? 'underline' : undefined}
      textAnchor={anchor}
    >
      {lines.map((line, row) => (
        <tspan key={row} x={x * width} y={size * (1 + row * (line_height || 1.2))}>
          {line}
        </tspan>
      ))}
    </text>
  )
}

const ANCHORS = { left: ['start', 0], center: ['middle', 0.5], right: ['end', 1] } as const
