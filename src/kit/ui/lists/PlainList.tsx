import type { ComponentProps } from 'react'
import { keepsRowFocus } from './keepsRowFocus.ts'

/** Without its bullets some readers no longer take it for a list, unless its role says so. */
export function PlainList(props: ComponentProps<'ul'>) {
  const list: ComponentProps<'ul'> = { role: 'list', ...keepsRowFocus, ...props }
  return <ul {...list} />
}
