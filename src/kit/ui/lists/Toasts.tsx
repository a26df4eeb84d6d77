import { use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { OpenContext } from '../../context/panelContexts.ts'
import { UnsavedInputContext } from '../../context/unsavedInputContext.ts'
import { usePanelFeedback } from '../../data/panelFeedback.ts'
import type { Toast } from '../../data/toasts.ts'
import { useStore } from '../../data/useStore.ts'
import { Notice } from './Notice.tsx'
import { keepBoxAboveControls } from './keepBoxAboveControls.ts'
import './toasts.css'

const NO_TOASTS: readonly Toast[] = []
const CLICKABLE = 'button, a, summary, select, [type="checkbox"], [type="radio"]'

/**
 * Time until screen readers have detected a new live region. They don't announce text that is added
 * earlier, so toasts wait this long.
 */
const KNOWN_AFTER_MS = 100

interface ToastsProps {
  /**
   * Closes the dialog without waiting for the pending save. If set, a warning with a button for
   * this is shown.
   */
  onLeaveNow?: (() => void) | undefined
}

/**
 * Shows toasts at the bottom of a panel or dialog, such as the result of an action. Also shows a
 * notice while the panel or dialog can't close yet, because a save is pending. The toasts cover the
 * content, so that nothing moves.
 */
export function Toasts({ onLeaveNow }: ToastsProps) {
  const { toasts } = usePanelFeedback()
  const { pendingLeave } = use(UnsavedInputContext)
  const [area] = useState(() => ({}))
  const isOnTop = useStore(toasts.store, ({ areas }) => areas.at(-1) === area)
  const visibleToasts = useStore(toasts.store, (now) => (isOnTop ? now.toasts : NO_TOASTS))
  const waiting = useStore(pendingLeave.store, (now) => (isOnTop ? now.waiting : null))
  const leaveNow = waiting === 'canLeave' ? pendingLeave.leaveNow : onLeaveNow
  const isEmpty =
    visibleToasts.every(({ duration }) => duration === 'screen-reader') && !waiting && !leaveNow
  const box = useRef<HTMLDivElement>(null)
  // Don't show toasts in a hidden panel or view. For example, the list behind a form only shows the
  // form's result after the form has closed.
  const isOpen = use(OpenContext)
  useEffect(() => {
    if (!isOpen) return undefined
    let removeArea = () => {}
    const timer = setTimeout(() => (removeArea = toasts.addArea(area)), KNOWN_AFTER_MS)
    return () => {
      clearTimeout(timer)
      removeArea()
    }
  }, [toasts, area, isOpen])
  useLayoutEffect(() => {
    // While the toasts' box is hidden, it has no `offsetParent`, so use its parent element.
    const layer = box.current?.offsetParent ?? box.current?.parentElement
    if (!box.current || !layer || isEmpty) return undefined
    const dismissToastsOnClick = (click: Event) => {
      if (!shouldClickDismissToasts(click as MouseEvent)) return
      // Wait for the next task, because a button in the toast itself has to handle the click first.
      setTimeout(() =>
        toasts.dismiss(visibleToasts.filter(({ duration }) => duration !== 'until-dismissed')),
      )
    }
    layer.addEventListener('click', dismissToastsOnClick, true)
    const stopPositioning = keepBoxAboveControls(box.current, layer)
    return () => {
      stopPositioning()
      layer.removeEventListener('click', dismissToastsOnClick, true)
    }
  }, [toasts, visibleToasts, isEmpty])
  return (
    <div ref={box} className="qv-toasts" aria-live="polite" data-panel-private="">
      {visibleToasts.map((each) =>
        each.duration === 'screen-reader' ? (
          <span key={each.id} className="qv-hidden-text">
            {each.text}
          </span>
        ) : (
          <ToastNotice key={each.id} toast={each} onDismiss={() => toasts.dismiss([each])} />
        ),
      )}
      {waiting === 'saving' && <Notice>Saving your changes first…</Notice>}
      {leaveNow && (
        <Notice tone="warning" onRetry={leaveNow} retryLabel="Leave anyway">
          Still saving. If you leave now and the save fails, you’ll lose your changes.
        </Notice>
      )}
    </div>
  )
}

function shouldClickDismissToasts({ target, detail }: MouseEvent): boolean {
  // Ignore the second click of a double click. Otherwise, it would dismiss the toast that the first
  // one caused.
  if (!(target instanceof Element) || detail > 1) return false
  // A click on a toast dismisses it, because it may cover the control that the user wants to click.
  // Selecting the toast's text doesn't dismiss it.
  const isOnNotice = target.closest('.qv-toasts') && document.getSelection()?.isCollapsed !== false
  return Boolean(isOnNotice || target.closest(CLICKABLE))
}

interface ToastNoticeProps {
  toast: Toast
  onDismiss: () => void
}

/**
 * A toast that stays as long as the pointer or the focus is on it, because the user may be reading
 * it.
 */
function ToastNotice({ toast, onDismiss }: ToastNoticeProps) {
  const [isReading, setReading] = useState(false)
  const dismissAfterMs = isReading || typeof toast.duration === 'string' ? Infinity : toast.duration
  const handleTimeout = useEffectEvent(onDismiss)
  useEffect(() => {
    if (dismissAfterMs === Infinity) return undefined
    const timer = setTimeout(() => handleTimeout(), dismissAfterMs)
    return () => clearTimeout(timer)
  }, [dismissAfterMs])
  return (
    <Notice
      tone={toast.tone}
      onDismiss={onDismiss}
      dismissLabel={toast.dismissLabel}
      // Only count pointer movement as reading: a toast may also appear under a pointer that
      // doesn't move.
      onPointerMove={() => setReading(true)}
      onPointerLeave={() => setReading(false)}
      onFocus={() => setReading(true)}
      onBlur={() => setReading(false)}
    >
      {toast.text}
    </Notice>
  )
}
