import type { ComponentProps } from 'react'

export function AnimatedDetails(props: ComponentProps<'details'>) {
  return <details {...props} />
}
