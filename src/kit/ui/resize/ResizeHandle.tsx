import type { KeyboardEvent, PointerEventHandler } from 'react'
import { hasModifierKey } from '../../../lib/keys.ts'
import './resize-edge.css'

interface ResizeHandleProps {
  /** The accessible name of the edge, such as "Resize inspector". */
  label: string
  width: number
  min?: number | undefined
  max?: number | undefined
  /** The side of the resized element at which the draggable edge is. */
  side?: 'left' | 'right'
  onResizeStart: PointerEventHandler<HTMLElement>
  /**
   * Called when an arrow key is pressed, with the number of pixels by which the width should
   * change.
   */
  onResizeStep: (change: number) => void
  /**
   * Called with the new width when Home or End is pressed, which selects the smallest or largest
   * width. Called with null for a double click, which restores the default width.
   */
  onResizeTo?: (width: number | null) => void
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: 24, ArrowRight: -24 }

/**
 * The edge of a resizable element, which can be dragged or moved with the arrow keys.
 * `useResizableStoredWidth` stores the element's width.
 */
export function ResizeHandle(props: ResizeHandleProps) {
  const { label, width, min, max, side = 'left', onResizeStart, onResizeStep, onResizeTo } = props
  const handleKeyDown = (event: KeyboardEvent) => {
    if (hasModifierKey(event)) return
    const resizeStep = (STEPS[event.key] ?? 0) * (event.shiftKey ? 2 : 1)
    const limit = { Home: min, End: max }[event.key]
    if (resizeStep) onResizeStep(side === 'left' ? resizeStep : -resizeStep)
    else if (onResizeTo && limit !== undefined) onResizeTo(limit)
    else return
    event.preventDefault()
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- A movable separator is a control.
    <div
      role="separator"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className="qv-resize-edge"
      data-side={side}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={Math.round(width)}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuetext={`${Math.round(width)} pixels`}
      title={
        onResizeTo
          ? 'Drag or use arrow keys to resize. Double-click to reset the width.'
          : 'Drag or use arrow keys to resize'
      }
      onPointerDown={onResizeStart}
      onKeyDown={handleKeyDown}
      onDoubleClick={() => onResizeTo?.(null)}
    />
  )
}
