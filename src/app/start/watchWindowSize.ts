import type { Step } from './steps.ts'

/** Updates the layout of panels and conversation when the window is resized. */
export const watchWindowSize: Step = ({ layout }) => {
  window.addEventListener('resize', layout.updateScreen)
  return () => window.removeEventListener('resize', layout.updateScreen)
}
