/*
 * Offers the canvas tools and, next to them, the controls that belong to the chosen one. The
 * choice is stored in the design session, so the buttons reflect its state and ask it to change.
 * The pen and freehand tools bring up options for the path being drawn, and the `points` tool
 * brings up edits for the selected point. Those edits hand a function from `paths.ts` to
 * `changeEditedPath`, which applies it to the edited path.
 */
import {
  Check,
  CircleMinus,
  CirclePlus,
  Hand,
  MousePointer2,
  PenTool,
  Signature,
  Slash,
  Spline,
  SquareCheckBig,
  X,
  ZoomIn,
  ChevronUp,
} from 'lucide-react'
import type { ReactElement } from 'react'
import { IconButton } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import type { VectorPath } from '../../document/records.ts'
import {
  canDeletePathPoint,
  canInsertPathPoint,
  deletePathPoint,
  insertPathPoint,
  turnPointIntoCorner,
  turnPointIntoCurve,
} from '../../geometry/paths.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import type { CanvasTool } from '../session/designState.ts'
import { getCurrentPage } from '../session/objects.ts'
import { canFinishPenPath, finishPenPath } from './drawing.ts'
import { changeEditedPath, getEditedPath } from './pathPoints.ts'

interface ToolButton {
  tool: CanvasTool
  label: string
  title: string
  icon: ReactElement
  /** Whether the tool creates objects. If so, it is disabled when the page is full. */
  createsObjects?: boolean
}

/**
 * The order here is the order of the buttons. The `points` tool has no entry, so no tool button is
 * pressed while points are edited.
 */
const TOOLS: readonly ToolButton[] = [
  { tool: 'select', label: 'Select', title: 'Select objects', icon: <MousePointer2 /> },
  {
    tool: 'hand',
    label: 'Hand',
    title: 'Drag to pan the artboard · Fit resets the view',
    icon: <Hand />,
  },
  {
    tool: 'pen',
    label: 'Pen',
    title: 'Click for corners · Drag for curves · Enter finishes',
    icon: <PenTool />,
    createsObjects: true,
  },
  {
    tool: 'freehand',
    label: 'Freehand',
    title: 'Drag to draw · Esc cancels',
    icon: <Signature />,
    createsObjects: true,
  },
  {
    tool: 'line',
    label: 'Line',
    title: 'Drag endpoints · Shift constrains angle',
    icon: <Slash />,
    createsObjects: true,
  },
  { tool: 'zoom', label: 'Magnifier', title: 'Magnifier', icon: <ZoomIn /> },
]

/** Buttons that choose what the pointer does on the canvas. */
export function CanvasTools() {
  const { design } = useStudio()
  // Without a page the count is 0. At exactly `LIMITS.elements` objects the page is already full,
  // which disables pen, freehand and line but leaves the other tools usable.
  const { tool, readOnly, isFull } = useOpenDesignState((state) => ({
    tool: state.tool,
    readOnly: state.readOnly,
    isFull: (getCurrentPage(state)?.elements.length ?? 0) >= LIMITS.elements,
  }))
  return (
    <div role="group" aria-label="Drawing and zoom tools">
      {TOOLS.map(({ tool: buttonTool, label, title, icon, createsObjects }) => (
        <IconButton
          key={buttonTool}
          icon={icon}
          label={label}
          title={title}
          aria-pressed={tool === buttonTool}
          disabled={readOnly || (createsObjects === true && isFull)}
          onClick={() => design.pickTool(buttonTool)}
        />
      ))}
      {(tool === 'pen' || tool === 'freehand') && <DrawingControls />}
      {tool === 'points' && <SelectedPathPointControls />}
    </div>
  )
}

function DrawingControls() {
  const studio = useStudio()
  const { design } = studio
  // Whether the path can be finished depends on the number of points drawn so far and on whether
  // it will be closed, so toggling "Close shape" can change it. Nothing drawn counts as 0 points.
  const { tool, closesPaths, canFinish } = useOpenDesignState((state) => ({
    tool: state.tool,
    closesPaths: state.closesPaths,
    canFinish:
      !state.readOnly && canFinishPenPath(state.drawn?.points.length ?? 0, state.closesPaths),
  }))
  return (
    <div className="qv-tool-options">
      <IconButton
        icon={<SquareCheckBig />}
        label="Close shape"
        aria-pressed={closesPaths}
        onClick={() => design.setOptions({ closesPaths: !closesPaths })}
      />
      {tool === 'pen' && (
        <IconButton
          icon={<Check />}
          label="Finish path"
          disabled={!canFinish}
          onClick={() => finishPenPath(studio)}
        />
      )}
      <IconButton icon={<X />} label="Cancel" onClick={() => design.pickTool('select')} />
    </div>
  )
}

function SelectedPathPointControls() {
  const { design } = useStudio()
  const selectedPointIndex = useOpenDesignState((state) => state.selectedPointIndex)
  const path = useOpenDesignState((state) => getEditedPath(state)?.path)
  const readOnly = useOpenDesignState((state) => state.readOnly)
  // `in` checks the index against the current points: with 3 points, index 3 is rejected. The
  // checks for undefined and null also let TypeScript narrow both values wherever `canEditPoint`
  // is tested.
  const canEditPoint =
    path !== undefined &&
    selectedPointIndex !== null &&
    selectedPointIndex in path.points &&
    !readOnly
  // The change works on the path that `changeEditedPath` passes in, not on the one from this
  // render.
  const changeSelectedPoint = (change: (path: VectorPath, pointIndex: number) => VectorPath) => {
    if (canEditPoint) changeEditedPath(design, (current) => change(current, selectedPointIndex))
  }
  return (
    <div className="qv-tool-options">
      <IconButton
        icon={<Check />}
        label="Done editing points"
        onClick={() => design.pickTool('select')}
      />
      <IconButton
        icon={<CircleMinus />}
        label="Delete point"
        disabled={!canEditPoint || !canDeletePathPoint(path)}
        onClick={() => {
          changeSelectedPoint(deletePathPoint)
          // The points after a deleted one move up: without point 1, the former point 2 has index
          // 1. Clearing the selection keeps a second click from deleting that neighbour.
          design.changeToolState({ selectedPointIndex: null })
        }}
      />
      <IconButton
        icon={<CirclePlus />}
        label="Insert point after"
        disabled={!canEditPoint || !canInsertPathPoint(path, selectedPointIndex)}
        onClick={() => changeSelectedPoint(insertPathPoint)}
      />
      <IconButton
        icon={<Spline />}
        label="Make curve"
        disabled={!canEditPoint}
        onClick={() => changeSelectedPoint(turnPointIntoCurve)}
      />
      <IconButton
        icon={<ChevronUp />}
        label="Make corner"
        disabled={!canEditPoint}
        onClick={() => changeSelectedPoint(turnPointIntoCorner)}
      />
    </div>
  )
}
