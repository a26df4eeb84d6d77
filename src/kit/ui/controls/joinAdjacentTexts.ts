import type { ReactNode } from 'react'

/**
 * Joins adjacent texts, such as “Send (”, 3 and “)”. In a flex container, browser translations
 * would turn each of them into a separate item, with gaps in between. Other children keep their
 * place.
 */
export function joinAdjacentTexts(children: ReactNode): ReactNode {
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
