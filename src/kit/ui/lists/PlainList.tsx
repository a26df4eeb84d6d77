import type { ComponentProps } from 'react'
import { rowFocusProps } from './rowFocusProps.ts'

/** Some screen readers don't treat a list without bullets as a list unless it has this role. */
export function PlainList(props: ComponentProps<'ul'>) {
  const list: ComponentProps<'ul'> = { role: 'list', ...rowFocusProps, ...props }
  return <ul {...list} />
}
