import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

/**
 * If a form is inside another form, the browser handles its submit event itself and reloads the
 * page. So anything that may contain a form is rendered outside of the forms around it.
 */
export function PortalOutsideForms({ children }: { children: ReactNode }) {
  const marker = useRef<HTMLElement>(null)
  const [container, setContainer] = useState<Element | null>()
  useLayoutEffect(() => setContainer(findContainerOutsideForms(marker.current)), [])
  if (container === undefined) return <i ref={marker} hidden />
  return container ? createPortal(children, container) : children
}

function findContainerOutsideForms(element: Element | null): Element | null {
  const form = element?.closest('form')
  return form ? (findContainerOutsideForms(form.parentElement) ?? form.parentElement) : null
}
