import { useRef, type PointerEventHandler, type ReactNode } from 'react'
import { useHasEverBeenTrue } from '../../data/useHasEverBeenTrue.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { keepTabFocusInDialog } from '../../page/focus.ts'
import { useEscapeHandler } from '../layers/useEscapeHandler.ts'
import { ResizeHandle } from '../resize/ResizeHandle.tsx'
import { useFocusWhileOpen } from './useFocusWhileOpen.ts'
import './side-panel.css'

export interface SidePanelProps {
  isOpen: boolean
  onClose: () => void
  width: number
  /**
   * Whether there is so little room that the side panel covers the whole conversation. It can't be
   * resized then.
   */
  isNarrow: boolean
  onResizeStart: PointerEventHandler<HTMLElement>
  /**
   * Called when an arrow key is pressed on the panel's edge, with the number of pixels by which the
   * width should change.
   */
  onResizeStep: (change: number) => void
}

interface SidePanelBoxProps extends SidePanelProps {
  /**
   * The accessible name of the draggable edge that resizes the panel, such as "Resize Workbench".
   */
  resizeLabel: string
  /**
   * Whether the panel gets the focus when it opens, and Escape closes it. Don't set it for a panel
   * that can also open without an action of the user.
   */
  takesFocus?: boolean
  className?: string
  children: ReactNode
}

/**
 * A panel to the right of the conversation, which becomes narrower. The panel's content is mounted
 * when it first opens and then stays mounted, so that it reopens as the user left it.
 */
export function SidePanel(props: SidePanelBoxProps) {
  const { isOpen, isNarrow, width, resizeLabel, takesFocus = false, className, children } = props
  const hasContent = useHasEverBeenTrue(isOpen)
  const box = useRef<HTMLDivElement>(null)
  useEscapeHandler(isOpen && takesFocus, props.onClose, box)
  useFocusWhileOpen(box, isOpen && takesFocus, isNarrow)
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- It only keeps Tab inside.
    <div
      ref={box}
      className={joinClassNames('qv-side-panel', className)}
      data-open={isOpen || undefined}
      data-narrow={isNarrow || undefined}
      inert={!isOpen}
      style={isNarrow ? undefined : { width }}
      onKeyDown={isNarrow && takesFocus ? keepTabFocusInDialog : undefined}
    >
      {!isNarrow && <ResizeHandle {...props} label={resizeLabel} />}
      {hasContent && children}
    </div>
  )
}
