/*
 * Draws the marks for paths on top of the page: the line in progress while a tool is drawing, and
 * the draggable points of a path that is being edited. Both read the shared editor state and draw
 * nothing if it has no such path. They differ in coordinates: points in progress are positions on
 * the page, whereas points of an existing path are relative to its box and have to be scaled and
 * rotated with it.
 */
import type { PathPoint } from '../../document/records.ts'
import { createPenPath } from '../../geometry/paths.ts'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { pathToSvgD } from '../../render/strokes.ts'
import { getCanvasScale } from '../session/createDesignSession.ts'
import { getEditedPath } from './pathPoints.ts'
import { DragHandle, MarkLine, MARK_COLORS } from './marks.tsx'

/** The line that is being drawn with a tool, before it becomes an object. */
export function UnfinishedPathPreview() {
  const { drawn, tool } = useOpenDesignState((state) => ({ drawn: state.drawn, tool: state.tool }))
  const scale = useOpenDesignState(getCanvasScale)
  if (!drawn) return null
  const { points, handles } = drawn
  // With the pen, points and handles are turned into a path that has its own x and y, hence the
  // translation below. Other tools, or a pen line that yields no path, get straight lines between
  // the points.
  const path = tool === 'pen' ? createPenPath(points, handles, false) : null
  return (
    <g pointerEvents="none">
      {path ? (
        <g transform={`translate(${path.x} ${path.y})`}>
          <MarkLine d={pathToSvgD(path)} color={MARK_COLORS.drawn} />
        </g>
      ) : (
        <MarkLine
          d={`M${points.map((point) => point.join(' ')).join('L')}`}
          color={MARK_COLORS.drawn}
        />
      )}
      {tool === 'pen' &&
        points.map(([x, y], index) => {
          // A point can lack curve handles and then gets just its own dot. Otherwise one line
          // joins both handle ends, with a dot at the outgoing end.
          const curveHandles = handles[index]
          const handleProps = { scale, markColor: MARK_COLORS.drawn, isRound: true } as const
          return (
            <g key={index}>
              {curveHandles && (
                <MarkLine
                  d={getLineSvgPath(curveHandles.in, curveHandles.out)}
                  color={MARK_COLORS.drawn}
                />
              )}
              {curveHandles && (
                <DragHandle
                  {...handleProps}
                  x={curveHandles.out[0]}
                  y={curveHandles.out[1]}
                  size={5}
                />
              )}
              <DragHandle {...handleProps} x={x} y={y} size={3.5} isFilled />
            </g>
          )
        })}
    </g>
  )
}

/**
 * From 0, 0 to 10, 5 this gives "M0 0L10 5".
 */
const getLineSvgPath = (from: PathPoint, to: PathPoint) => `M${from.join(' ')}L${to.join(' ')}`

/** The points of the selected path, which can be dragged. */
export function PathPointHandles() {
  const editedPath = useOpenDesignState(getEditedPath)
  const selectedPointIndex = useOpenDesignState((state) => state.selectedPointIndex)
  const scale = useOpenDesignState(getCanvasScale)
  if (!editedPath) return null
  const { x, y, width, height, rotation = 0, path } = editedPath
  // In a box of 200 by 100, the point 0.5, 0.25 is at 100, 25.
  const toPixels = ([across, down]: PathPoint): PathPoint => [across * width, down * height]
  const handleProps = {
    scale,
    markColor: MARK_COLORS.drawn,
    isRound: true,
    cursor: 'move',
  } as const
  // The group moves and turns about the center of the box, so that the marks inside can use
  // unrotated coordinates. A box of 200 by 100 at 30, 40 turns about 130, 90 on the page.
  return (
    <g transform={`translate(${x} ${y}) rotate(${rotation} ${width / 2} ${height / 2})`}>
      <MarkLine d={pathToSvgD(editedPath)} color={MARK_COLORS.drawn} />
      {path.points.map((point, index) => {
        // Handles belong to points by index, so both lists must keep the same order. The index
        // also goes into the data attributes, where a handle adds its side, such as "2:out".
        const curveHandles = path.handles?.[index]
        const [left, top] = toPixels(point)
        return (
          <g key={index}>
            {curveHandles &&
              (['in', 'out'] as const).map((side) => {
                const end = toPixels(curveHandles[side])
                return (
                  <g key={side}>
                    <MarkLine d={getLineSvgPath([left, top], end)} color={MARK_COLORS.drawn} />
                    <DragHandle
                      {...handleProps}
                      data-path-handle={`${index}:${side}`}
                      x={end[0]}
                      y={end[1]}
                      size={4}
                    />
                  </g>
                )
              })}
            <DragHandle
              {...handleProps}
              data-path-node={index}
              x={left}
              y={top}
              size={5}
              isFilled={index === selectedPointIndex}
            />
          </g>
        )
      })}
    </g>
  )
}
