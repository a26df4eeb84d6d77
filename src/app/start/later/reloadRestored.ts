import type { Step } from '../steps.ts'

/** A page that the browser brings back as it was may belong to somebody else by now. */
export const reloadRestored: Step = () => {
  const onShow = ({ persisted }: PageTransitionEvent) => {
    if (persisted) location.reload()
  }
  window.addEventListener('pageshow', onShow)
  return () => window.removeEventListener('pageshow', onShow)
}
