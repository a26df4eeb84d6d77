import type { ComponentProps } from 'react'
import { animateClickedDetailsElement } from './details.ts'

/**
 * A `<details>` that is animated even if a parent stops clicks from reaching `document`, where
 * `installDetailsMotion` listens.
 */
export function AnimatedDetails({ onClick, ...rest }: ComponentProps<'details'>) {
  const props: ComponentProps<'details'> = {
    ...rest,
    onClick(event) {
      onClick?.(event)
      animateClickedDetailsElement(event.nativeEvent)
    },
  }
  return <details {...props} />
}
