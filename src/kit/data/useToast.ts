import type { ReactNode } from 'react'
import { usePanelFeedback } from './panelFeedback.ts'
import type { NoticeTone, Toast } from './toasts.ts'

export type ShowToast = (
  text: ReactNode,
  tone?: NoticeTone,
  duration?: Toast['duration'] | Promise<unknown>,
) => void

/**
 * Shows a short message about the result of an action: `const toast = useToast()`, then
 * `toast('The quote went to Dana.')`. It appears at the bottom of the panel or dialog and
 * disappears with the next click there. Messages about success disappear on their own, too.
 *
 *     toast('Two pictures were left out.', 'warning', 'until-dismissed') // until the user dismisses it
 *     toast('Reading your file…', 'info', work) // until the promise settles
 *     const announce = useToast('screen-reader') // only for screen readers
 */
export function useToast(
  defaultDuration: Toast['duration'] = 6000,
  dismissLabel = 'Dismiss',
): ShowToast {
  const { toasts } = usePanelFeedback()
  return (
    text,
    tone = 'success',
    duration = isSuccessOrInfoTone(tone) ? defaultDuration : Infinity,
  ) => {
    if (!text) return
    const isWork = duration instanceof Promise
    const shownToast = toasts.show({
      text,
      tone,
      duration: isWork ? 'until-dismissed' : duration,
      dismissLabel,
    })
    const dismissToast = () => toasts.dismiss([shownToast])
    if (isWork) void duration.then(dismissToast, dismissToast)
    if (duration === 'screen-reader') setTimeout(dismissToast, ANNOUNCE_MS)
  }
}

/**
 * Maximum time that an announcement waits until a screen reader can read it. After that it is
 * outdated, for example because its dialog has closed.
 */
const ANNOUNCE_MS = 3000

const isSuccessOrInfoTone = (tone: NoticeTone) => tone === 'success' || tone === 'info'
