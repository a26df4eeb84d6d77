import { useEffect, useRef, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { useLayer } from '../../kit/ui/index.ts'
import type { MenusState } from '../state/menus.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import './menu-frame.css'

interface MenuFrameProps {
  menu: NonNullable<MenusState['open']>
  id: string
  label: string
  /** The header button that opens it. */
  toggleId: string
  children: ReactNode
}

/** A menu that floats over the page; it closes on Escape and on a press anywhere else. */
export function MenuFrame({ menu, id, label, toggleId, children }: MenuFrameProps) {
  const { menus } = useApp()
  const isOpen = useStore(menus, ({ open }) => open === menu)
  const frame = useRef<HTMLElement>(null)

  useLayer(isOpen, () => {
    menus.close()
    document.getElementById(toggleId)?.focus()
  })
  useEffect(() => {
    if (!isOpen) return undefined
    frame.current?.focus({ preventScroll: true })
    const closeFromOutside = (event: MouseEvent) => {
      // The header's own buttons open and close the menus by themselves.
      const own = [id, 'qv-left-toggle', 'qv-right-toggle']
      const isInside = event.composedPath().some((node) => own.includes((node as Element).id))
      if (!isInside) menus.close()
    }
    document.addEventListener('click', closeFromOutside)
    return () => document.removeEventListener('click', closeFromOutside)
  }, [isOpen, id, menus])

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
