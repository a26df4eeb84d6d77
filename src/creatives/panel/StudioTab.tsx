import { memo } from 'react'
import type { Tab } from './defineTab.ts'

interface StudioTabProps {
  tab: Tab
  isShown: boolean
}

/**
 * The content of a tab in the Creatives panel. It is memoized, so that switching tabs only
 * re-renders the two tabs involved.
 */
export const StudioTab = memo(({ tab: { Content }, isShown }: StudioTabProps) => (
  <div className="qv-studio-tab" hidden={!isShown}>
    <Content isShown={isShown} />
  </div>
))
StudioTab.displayName = 'StudioTab'
