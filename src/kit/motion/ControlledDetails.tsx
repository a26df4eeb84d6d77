import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { animateDetails } from './details.ts'
import { isCollapsing } from './height.ts'

/**
 * A `<details>` that is controlled by `open`. The caller handles clicks on the summary and prevents
 * their default.
 */
export function ControlledDetails({ open = false, ...rest }: ComponentProps<'details'>) {
  const element = useRef<HTMLDetailsElement>(null)
  // Only render the initial state, because the effect below animates later changes.
  const [initialOpen] = useState(open)
  useLayoutEffect(() => {
    const details = element.current
    if (!details) return
    // While the section is collapsing, `details.open` is still true.
    const isOpen = details.open && !isCollapsing(details)
    if (isOpen !== open) animateDetails(details, open)
  }, [open])
  return <details {...rest} ref={element} open={initialOpen} />
}
