import type { KeyboardEvent, PointerEventHandler } from 'react'
import './resize-edge.css'

interface ResizeEdgeProps {
  /** "Resize inspector" */
  label: string
  width: number
  least?: number | undefined
  most?: number | undefined
  /** The side of the resized box that it lies on. */
  side?: 'left' | 'right'
  onResizeStart: PointerEventHandler<HTMLElement>
  /** A change by keyboard, in pixels. */
  onResizeStep: (change: number) => void
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: 24, ArrowRight: -24 }

/** The edge of a box, to be dragged or moved with the arrow keys; `useStoredWidth` gives its width. */
export function ResizeEdge(props: ResizeEdgeProps) {
  const { label, width, least, most, side = 'left', onResizeStart, onResizeStep } = props
  const move = (event: KeyboardEvent) => {
    const step = STEPS[event.key]
    if (!step) return
    event.preventDefault()
    onResizeStep(side === 'left' ? step : -step)
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- One that moves is a control.
    <div
      role="separator"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className="qv-resize-edge"
      data-side={side}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={Math.round(width)}
      aria-valuemin={least}
      aria-valuemax={most}
      aria-valuetext={`${Math.round(width)} pixels`}
      title="Drag, or use the arrow keys"
      onPointerDown={onResizeStart}
      onKeyDown={move}
    />
  )
}
