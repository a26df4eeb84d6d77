import { useEffect, useState, type ReactNode } from 'react'
import { useOutcomes } from '../../data/outcomes.ts'
import { Notice, type NoticeTone } from './Notice.tsx'

interface Told {
  text: ReactNode
  tone: NoticeTone
  shownMs: number
}

/**
 * What just happened, in one line: draw `notice`, then `tell('The quote went to Dana.')`. Good news
 * goes by itself unless someone is reading it; an error stays until the next thing is told or works, and
 * with `useNotice(Infinity)` so does all. `tell(text, tone, 4000)` says it for this one, errors too.
 */
export function useNotice(shownMs = 6000, dismissLabel = 'Dismiss') {
  const [told, setTold] = useState<Told | null>(null)
  const [isRead, setRead] = useState(false)
  const stays = !told || isRead || told.shownMs === Infinity
  useEffect(() => {
    if (stays) return undefined
    const timer = setTimeout(() => setTold(null), told.shownMs)
    return () => clearTimeout(timer)
  }, [told, stays])
  const outcomes = useOutcomes()
  useEffect(
    () =>
      told?.tone === 'error'
        ? outcomes.follow(() => setTold((now) => (now === told ? null : now)))
        : undefined,
    [outcomes, told],
  )

  const reading = {
    // A pointer that rests where the notice appears reads nothing.
    onPointerMove: () => setRead(true),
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
      <Notice
        className="qv-told"
        tone={told.tone}
        onDismiss={dismiss}
        dismissLabel={dismissLabel}
        {...reading}
      >
        {told.text}
      </Notice>
    ),
    /** Null takes the last one away, for example when the next action begins. */
    tell: (
      text: ReactNode,
      tone: NoticeTone = 'success',
      ownMs = tone === 'error' ? Infinity : shownMs,
    ) => (text ? setTold({ text, tone, shownMs: ownMs }) : dismiss()),
  }
}
