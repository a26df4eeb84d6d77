import type { ComponentProps } from 'react'
import { keepsPlace } from './keepsPlace.ts'

/** Without its bullets some readers no longer take it for a list, unless its role says so. */
export function PlainList(props: ComponentProps<'ul'>) {
  const list: ComponentProps<'ul'> = { role: 'list', ...keepsPlace, ...props }
  return <ul {...list} />
}
