import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { useStore } from '../../kit/data/index.ts'
import { isFocusLostOrOnFallback, getPageLayerStack } from '../../kit/ui/index.ts'
import type { MenuName } from '../state/menus.ts'
import { useApp } from '../state/useApp.ts'
import './menu-frame.css'

interface MenuFrameProps {
  menu: MenuName
  id: string
  label: string
  /** Id of the header button that opens and closes the menu. */
  toggleId: string
  children: ReactNode
}

/** Menu that floats over the page. It stays mounted to keep its state while closed. */
export function MenuFrame({ menu, id, label, toggleId, children }: MenuFrameProps) {
  const { menus } = useApp()
  const isOpen = useStore(menus, ({ open }) => open === menu)
  const frame = useRef<HTMLElement>(null)

  useLayoutEffect(() => {
    const box = frame.current
    if (!isOpen || !box) return undefined
    const toggle = document.getElementById(toggleId)
    const { overflow } = document.body.style
    document.body.style.overflow = 'hidden'
    box.focus({ preventScroll: true })
    const leave = getPageLayerStack().add({
      element: box,
      anchor: toggle,
      onClickOutside: menus.close,
      onEscape() {
        menus.close()
        toggle?.focus()
      },
    })
    return () => {
      leave()
      // After an entry was chosen by keyboard, move the focus to the page that it has opened. The
      // entry itself may have been removed.
      if (isFocusLostOrOnFallback() || box.contains(document.activeElement))
        document.querySelector('main')?.focus()
      document.body.style.overflow = overflow
    }
  }, [isOpen, toggleId, menus])

  return createPortal(
    <nav
      ref={frame}
      id={id}
      tabIndex={-1}
      aria-label={label}
      className="qv-menu-frame qv-shape-container"
      data-menu={menu}
      inert={!isOpen}
    >
      {children}
    </nav>,
    document.body,
  )
}
