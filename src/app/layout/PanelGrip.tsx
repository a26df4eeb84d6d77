import type { KeyboardEvent, PointerEventHandler } from 'react'

interface PanelGripProps {
  width: number
  onResizeStart: PointerEventHandler<HTMLElement>
  onResizeStep: (change: number) => void
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: 24, ArrowRight: -24 }

/** The left edge of a panel, which can be dragged or moved with the arrow keys. */
export function PanelGrip({ width, onResizeStart, onResizeStep }: PanelGripProps) {
  const move = (event: KeyboardEvent) => {
    const change = STEPS[event.key]
    if (!change) return
    event.preventDefault()
    onResizeStep(change)
  }
  return (
    <button
      type="button"
      className="qv-panel-grip"
      data-qv-shape-preserve
      aria-label={`Panel width: ${width} pixels. Drag, or use the arrow keys.`}
      onPointerDown={onResizeStart}
      onKeyDown={move}
    >
      <span className="qv-panel-grip-tab" />
    </button>
  )
}
