import { GuideSettings } from '../canvas/GuideSettings.tsx'

/** The values of the page on view. */
export function CanvasPane() {
  return <GuideSettings />
}
