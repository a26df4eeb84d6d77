/*
 * Draws prepared triangles on a canvas and turns pointer drags into new viewing angles. The view
 * belongs to the parent: a drag reports a change, the parent passes the new view back, and an
 * effect redraws. The renderer is kept in a ref, is created once per set of triangles and is
 * disposed of with it. A failure replaces the canvas with a notice for as long as this component
 * stays mounted.
 */
import { useEffect, useRef, useState, type PointerEvent } from 'react'
import { Notice } from '../../../kit/ui/index.ts'
import {
  setUpMeshRenderer,
  WebGLUnavailableError,
  type Drawing,
  type ModelView,
} from './setUpMeshRenderer.ts'
import { DISPLAY_FAILED } from './useModelTriangles.ts'

/**
 * Dragging by 100 pixels turns the model by 1.2 radians, about 69 degrees.
 */
const RADIANS_PER_PIXEL = 0.012
/**
 * Just below a quarter turn (about 1.571), so that the model can't be tipped over past its top or
 * bottom.
 */
const MAX_TILT_RADIANS = 1.5

const NO_WEBGL =
  '3D preview is unavailable on this device. Download the STL to inspect it in your slicer.'
const CONTEXT_LOST =
  'The 3D preview was interrupted. Reopen this model to reload it; your files are saved.'

interface CanvasProps {
  triangles: Float32Array<ArrayBuffer>
  view: ModelView
  onChangeView: (change: (view: ModelView) => ModelView) => void
}

/** Renders a 3D model with WebGL. The user can rotate it by dragging. */
export function ModelCanvas({ triangles, view, onChangeView }: CanvasProps) {
  const canvasRef = useRef<HTMLCanvasElement>(null)
  const drawing = useRef<Drawing>(null)
  // Lets the setup effect and the resize observer draw the current view without depending on it.
  // If `view` were a dependency of that effect, each drag step would rebuild the renderer.
  const latestView = useRef(view)
  const dragStart = useRef({ x: 0, y: 0, spin: 0, tilt: 0 })
  const [problem, setProblem] = useState<string | null>(null)

  useEffect(() => {
    const canvas = canvasRef.current
    if (!canvas) return
    const drawModel = () => drawing.current?.draw(latestView.current)
    try {
      drawing.current = setUpMeshRenderer(canvas, triangles, () => setProblem(CONTEXT_LOST))
      drawModel()
    } catch (failure) {
      // An effect shouldn't set state synchronously, so do it in a microtask.
      queueMicrotask(() =>
        setProblem(failure instanceof WebGLUnavailableError ? NO_WEBGL : DISPLAY_FAILED),
      )
    }
    // Redraws when the layout size changes, because the renderer derives the canvas resolution and
    // the model's proportions from it.
    const resizeObserver = new ResizeObserver(drawModel)
    resizeObserver.observe(canvas)
    return () => {
      resizeObserver.disconnect()
      drawing.current?.dispose()
      drawing.current = null
    }
  }, [triangles])
  useEffect(() => {
    latestView.current = view
    drawing.current?.draw(view)
  }, [view])

  const handlePointerDown = (event: PointerEvent<HTMLCanvasElement>) => {
    // Capturing keeps the move events coming when the pointer leaves the canvas. It also marks the
    // drag as active for `handlePointerMove`.
    event.currentTarget.setPointerCapture(event.pointerId)
    const { spin, tilt } = view
    dragStart.current = { x: event.clientX, y: event.clientY, spin, tilt }
  }
  const handlePointerMove = (event: PointerEvent<HTMLCanvasElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return
    const { x, y, spin, tilt } = dragStart.current
    // Measured from the start of the drag, not from the previous event, so rounding errors don't
    // add up.
    const newTilt = tilt + RADIANS_PER_PIXEL * (event.clientY - y)
    const rotation = {
      spin: spin + RADIANS_PER_PIXEL * (event.clientX - x),
      tilt: Math.max(-MAX_TILT_RADIANS, Math.min(MAX_TILT_RADIANS, newTilt)),
    }
    // Only the angles are replaced, so a zoom or edge setting changed in the meantime is kept.
    onChangeView((current) => ({ ...current, ...rotation }))
  }
  if (problem) return <Notice tone="error">{problem}</Notice>
  return (
    <canvas
      ref={canvasRef}
      role="img"
      aria-label="Rotatable 3D prototype preview"
      onPointerDown={handlePointerDown}
      onPointerMove={handlePointerMove}
    />
  )
}
