import type { Step } from '../steps.ts'

/**
 * Reloads a page that the browser restores from its back/forward cache: another user may have
 * signed in since.
 */
export const reloadRestored: Step = () => {
  const handlePageShow = ({ persisted }: PageTransitionEvent) => {
    if (persisted) location.reload()
  }
  window.addEventListener('pageshow', handlePageShow)
  return () => window.removeEventListener('pageshow', handlePageShow)
}
