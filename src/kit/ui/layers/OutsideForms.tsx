import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

/**
 * If a form is inside another form, the browser handles its submit event itself and reloads the
 * page. So anything that may contain a form is rendered outside of the forms around it.
 */
export function OutsideForms({ children }: { children: ReactNode }) {
  const marker = useRef<HTMLElement>(null)
  const [place, setPlace] = useState<Element | null>()
  useLayoutEffect(() => setPlace(besideForms(marker.current)), [])
  if (place === undefined) return <i ref={marker} hidden />
  return place ? createPortal(children, place) : children
}

function besideForms(element: Element | null): Element | null {
  const form = element?.closest('form')
  return form ? (besideForms(form.parentElement) ?? form.parentElement) : null
}
