import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

/**
 * Browsers keep the submit of a form within a form to themselves, and load the page anew. So what may
 * hold one is drawn beside the forms that it would stand in.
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
