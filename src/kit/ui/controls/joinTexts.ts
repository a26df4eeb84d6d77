import type { ReactNode } from 'react'

/**
 * Neighbouring texts become one, such as “Send (”, 3 and “)”: in a flex box the translation of each
 * would be a part of its own, with gaps between them. All else keeps its place.
 */
export function joinTexts(children: ReactNode): ReactNode {
  if (!Array.isArray(children)) return children
  const joined: ReactNode[] = [...children]
  let text = ''
  let start = 0
  for (const [index, child] of joined.entries())
    if (typeof child === 'string' || typeof child === 'number') {
      if (text === '') start = index
      text += child
      joined[index] = null
      joined[start] = text
    } else if (child && child !== true) text = ''
  return joined
}
