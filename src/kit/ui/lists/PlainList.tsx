import type { ComponentProps } from 'react'
import { rowFocusProps } from './rowFocusProps.ts'

/**
 * A list without bullets. It has the role `list`, because some screen readers otherwise don't treat
 * it as a list.
 */
export function PlainList(props: ComponentProps<'ul'>) {
  const list: ComponentProps<'ul'> = { role: 'list', ...rowFocusProps, ...props }
  return <ul {...list} />
}
