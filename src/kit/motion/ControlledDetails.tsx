import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { moveDetails } from './details.ts'
import { headingOf } from './height.ts'

/**
 * A `<details>` that is controlled by `open`. The caller handles clicks on the summary and prevents
 * their default.
 */
export function ControlledDetails({ open = false, ...rest }: ComponentProps<'details'>) {
  const element = useRef<HTMLDetailsElement>(null)
  const [atFirst] = useState(open)
  useLayoutEffect(() => {
    const details = element.current
    if (details && (headingOf(details) ?? details.open) !== open) moveDetails(details, open)
  }, [open])
  return <details {...rest} ref={element} open={atFirst} />
}
