import type { ComponentProps } from 'react'
import { keepsRowFocus } from './keepsRowFocus.ts'

/** Some screen readers don't treat a list without bullets as a list unless it has this role. */
export function PlainList(props: ComponentProps<'ul'>) {
  const list: ComponentProps<'ul'> = { role: 'list', ...keepsRowFocus, ...props }
  return <ul {...list} />
}
