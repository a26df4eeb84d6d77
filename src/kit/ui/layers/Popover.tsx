import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '../joinClassNames.ts'
import { focusFirstControl } from '../../page/focus.ts'
import { getPageLayerStack } from '../../page/layers.ts'
import { getPopupPosition, type Side } from './getPopupPosition.ts'
import '../appear.css'
import './popover.css'

interface PopoverProps extends Omit<ComponentProps<'div'>, 'ref' | 'popover'> {
  /**
   * The element that the popover belongs to. The popover stays next to it, and a click on it
   * doesn't count as outside.
   */
  anchor: HTMLElement | null
  align?: 'start' | 'end'
  /** The preferred side, if there is room. Use `above` for an anchor at the end of a page. */
  side?: Side | undefined
  /**
   * Whether the popover gets the focus. Set it to false for suggestions below a field in which the
   * user keeps typing.
   */
  takesFocus?: boolean
  onClose: () => void
}

/** A box next to an element, open while mounted. Escape or a click elsewhere closes it. */
export function Popover({
  anchor,
  align = 'start',
  side = 'below',
  takesFocus = true,
  onClose,
  className,
  ...rest
}: PopoverProps) {
  const element = useRef<HTMLDivElement>(null)
  // In browsers without the popover API, the popover would be positioned relative to the panel, so
  // render it outside the panel.
  const [host] = useState(() =>
    'popover' in HTMLElement.prototype ? null : getPageLayerStack().getHostElement(),
  )
  const handleClose = useEffectEvent(onClose)

  useLayoutEffect(() => {
    const popover = element.current
    const opener = document.activeElement
    if (!popover || !anchor) return undefined
    // Show the popover in the top layer, where no scrolling or clipping parent cuts it off.
    popover.showPopover?.()
    const stopPositioning = keepPopoverNextToAnchor(popover, anchor, align, side)
    const removeLayer = getPageLayerStack().add({
      element: popover,
      anchor,
      onEscape: () => handleClose(),
      onClickOutside: () => handleClose(),
    })
    if (takesFocus) focusFirstControl(popover)
    return () => {
      stopPositioning()
      removeLayer()
      const hadFocus = popover.contains(document.activeElement)
      if (hadFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [anchor, align, side, takesFocus])

  const popoverElement = (
    <div
      {...rest}
      ref={element}
      popover="manual"
      className={joinClassNames('qv-popover qv-shape-container', className)}
    />
  )
  return host ? createPortal(popoverElement, host) : popoverElement
}

function keepPopoverNextToAnchor(
  popover: HTMLElement,
  anchor: HTMLElement,
  align: 'start' | 'end',
  side: Side,
) {
  const updatePopoverPosition = () => {
    const borders = popover.offsetHeight - popover.clientHeight
    const size = { width: popover.offsetWidth, height: popover.scrollHeight + borders }
    const view = { width: window.innerWidth, height: window.innerHeight }
    const anchorRect = anchor.getBoundingClientRect()
    const { left, top, maxHeight } = getPopupPosition(anchorRect, size, view, align, side)
    popover.style.left = `${left}px`
    popover.style.top = `${top}px`
    popover.style.maxHeight = `${maxHeight}px`
  }
  updatePopoverPosition()
  const controller = new AbortController()
  const { signal } = controller
  const watcher = new ResizeObserver(updatePopoverPosition)
  watcher.observe(popover)
  const order = new MutationObserver(() => {
    // If rows are reordered, the popover moves in the document together with its row, and the
    // browser closes it. Show it again.
    const canOpen = popover.isConnected && 'showPopover' in popover
    if (canOpen && !popover.matches(':popover-open')) popover.showPopover()
    updatePopoverPosition()
  })
  // The anchor moves when rows above it are added or swapped. Added rows change the size of their
  // list, but swapped rows don't, so observe the list's children as well.
  for (let box = anchor.parentElement; box; box = box.parentElement) {
    watcher.observe(box)
    order.observe(box, { childList: true })
  }
  window.addEventListener('resize', updatePopoverPosition, { signal })
  window.addEventListener('scroll', updatePopoverPosition, { signal, capture: true, passive: true })
  return () => {
    watcher.disconnect()
    order.disconnect()
    controller.abort()
  }
}
