/*
 * Draws two overlays on the canvas: the line in progress and the editing points of an existing
 * path. Both read the design state and render nothing when there is nothing to show. The points of
 * a drawn line are page coordinates, while those of an existing path are fractions of the object's
 * size and need converting. Only the marks of the existing path react to the pointer, and their
 * data attributes tell which point or handle was pressed.
 */
import type { PathPoint } from '../../document/records.ts'
import { createPenPath } from '../../geometry/paths.ts'
import { useDesign } from '../../panel/useStudio.ts'
import { pathToSvgD } from '../../render/strokes.ts'
import { scaleOf } from '../session/createDesignSession.ts'
import { editedPath } from './pathPoints.ts'
import { Grip, MarkLine, MARKS } from './marks.tsx'

/** The line that is being drawn with a tool, before it becomes an object. */
export function DrawnLine() {
  const { drawn, tool } = useDesign((open) => ({ drawn: open.drawn, tool: open.tool }))
  const scale = useDesign(scaleOf)
  if (!drawn) return null
  const { points, handles } = drawn
  // The preview stays open even if the finished path will be closed. Without a pen path, the
  // points are joined by straight segments: [10, 20] and [30, 40] give "M10 20L30 40".
  const path = tool === 'pen' ? createPenPath(points, handles, false) : null
  return (
    <g pointerEvents="none">
      {path ? (
        <g transform={`translate(${path.x} ${path.y})`}>
          <MarkLine d={pathToSvgD(path)} colour={MARKS.drawn} />
        </g>
      ) : (
        <MarkLine d={`M${points.map((point) => point.join(' ')).join('L')}`} colour={MARKS.drawn} />
      )}
      {tool === 'pen' &&
        points.map(([x, y], index) => {
          // Null for a point placed by a click. Otherwise the two ends mirror each other around
          // the point, so one line through both also crosses the point. Only the outgoing end gets
          // a mark.
          const bend = handles[index]
          const mark = { scale, colour: MARKS.drawn, isRound: true } as const
          return (
            <g key={index}>
              {bend && <MarkLine d={between(bend.in, bend.out)} colour={MARKS.drawn} />}
              {bend && <Grip {...mark} x={bend.out[0]} y={bend.out[1]} size={5} />}
              <Grip {...mark} x={x} y={y} size={3.5} isFilled />
            </g>
          )
        })}
    </g>
  )
}

const between = (from: PathPoint, to: PathPoint) => `M${from.join(' ')}L${to.join(' ')}`

/** The points of the selected path, which can be dragged. */
export function PathNodes() {
  const object = useDesign(editedPath)
  const active = useDesign(({ pathPoint }) => pathPoint)
  const scale = useDesign(scaleOf)
  if (!object) return null
  const { x, y, width, height, rotation = 0, path } = object
  // Points and handles are scaled alike: with a width of 200, 0.5 becomes 100, measured from the
  // object's left edge.
  const place = ([across, down]: PathPoint): PathPoint => [across * width, down * height]
  const grip = { scale, colour: MARKS.drawn, isRound: true, cursor: 'move' } as const
  // SVG applies the rotation first, around the centre in the object's own coordinates, and then
  // the translation. Swapping them would turn the path around the wrong point.
  return (
    <g transform={`translate(${x} ${y}) rotate(${rotation} ${width / 2} ${height / 2})`}>
      <MarkLine d={pathToSvgD(object)} colour={MARKS.drawn} />
      {path.points.map((point, index) => {
        const bend = path.handles?.[index]
        const [left, top] = place(point)
        return (
          <g key={index}>
            {bend &&
              (['in', 'out'] as const).map((side) => {
                const end = place(bend[side])
                return (
                  <g key={side}>
                    <MarkLine d={between([left, top], end)} colour={MARKS.drawn} />
                    <Grip
                      {...grip}
                      data-path-handle={`${index}:${side}`}
                      x={end[0]}
                      y={end[1]}
                      size={4}
                    />
                  </g>
                )
              })}
            <Grip
              {...grip}
              data-path-node={index}
              x={left}
              y={top}
              size={5}
              isFilled={index === active}
            />
          </g>
        )
      })}
    </g>
  )
}
