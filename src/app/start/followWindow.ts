import type { Step } from './steps.ts'

/** Panels and the conversation share the window's width. */
export const followWindow: Step = ({ layout }) => {
  window.addEventListener('resize', layout.measure)
  return () => window.removeEventListener('resize', layout.measure)
}
