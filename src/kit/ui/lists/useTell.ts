import type { ReactNode } from 'react'
import { useOutcomes } from '../../data/outcomes.ts'
import type { Told } from '../../data/told.ts'
import type { NoticeTone } from './Notice.tsx'

export type Tell = (text: ReactNode, tone?: NoticeTone, shown?: Told['shown']) => void

/**
 * Says what came of a press: `const tell = useTell()`, then `tell('The quote went to Dana.')`. It lies
 * over the foot of the panel or dialog and goes with the next press there, good news also by itself.
 * What was left out stays until it is put away: `tell('Two pictures were left out.', 'warning', 'kept')`.
 * What everybody else sees at once is only read out: `useTell('heard')`.
 */
export function useTell(usually: Told['shown'] = 6000, dismissLabel = 'Dismiss'): Tell {
  const { told } = useOutcomes()
  return (text, tone = 'success', shown = isGood(tone) ? usually : Infinity) => {
    if (text) told.tell({ text, tone, shown, dismissLabel })
  }
}

const isGood = (tone: NoticeTone) => tone === 'success' || tone === 'info'
