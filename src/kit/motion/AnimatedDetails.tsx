import type { ComponentProps } from 'react'
import { moveClickedDetails } from './details.ts'

/** A `details` that moves wherever it stands, also where the page's own handler doesn't listen. */
export function AnimatedDetails({ onClick, ...rest }: ComponentProps<'details'>) {
  const props: ComponentProps<'details'> = {
    ...rest,
    onClick(event) {
      onClick?.(event)
      moveClickedDetails(event.nativeEvent)
    },
  }
  return <details {...props} />
}
