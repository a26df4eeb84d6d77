import { useEffect, useState, type ReactNode } from 'react'
import { Notice, type NoticeTone } from './Notice.tsx'

interface Told {
  text: ReactNode
  tone: NoticeTone
}

/**
 * What just happened, in one line: draw `notice`, then `tell('The quote went to Dana.')`. Good news
 * goes by itself unless someone is reading it; an error stays until the next thing is told, and with
 * `useNotice(Infinity)` so does all.
 */
export function useNotice(shownMs = 6000, dismissLabel = 'Dismiss') {
  const [told, setTold] = useState<Told | null>(null)
  const [isRead, setRead] = useState(false)
  const stays = !told || isRead || told.tone === 'error' || shownMs === Infinity
  useEffect(() => {
    if (stays) return undefined
    const timer = setTimeout(() => setTold(null), shownMs)
    return () => clearTimeout(timer)
  }, [told, stays, shownMs])

  const reading = {
    onPointerEnter: () => setRead(true),
    onPointerLeave: () => setRead(false),
    onFocus: () => setRead(true),
    onBlur: () => setRead(false),
  }
  const dismiss = () => {
    setRead(false)
    setTold(null)
  }
  return {
    notice: told && (
      <Notice tone={told.tone} onDismiss={dismiss} dismissLabel={dismissLabel} {...reading}>
        {told.text}
      </Notice>
    ),
    /** Null takes the last one away, for example when the next action begins. */
    tell: (text: ReactNode, tone: NoticeTone = 'success') =>
      text ? setTold({ text, tone }) : dismiss(),
  }
}
