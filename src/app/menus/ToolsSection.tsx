import { BackgroundWorkList } from '../../chat/index.ts'
import { useIsPhone } from '../../kit/ui/index.ts'
import { openThread } from '../panels/showChatAndNavigate.ts'
import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import { openPanelOrDialog } from '../panels/openPanelOrDialog.ts'
import { useApp } from '../state/useApp.ts'
import { MenuEntry } from './MenuEntry.tsx'
import { MenuSection } from './MenuSection.tsx'
import type { ToolSection } from './toolSections.tsx'

interface ToolsSectionProps {
  section: ToolSection
  canCustomize: boolean
  runningTasks: number
}

export function ToolsSection({ section, canCustomize, runningTasks }: ToolsSectionProps) {
  const app = useApp()
  const isPhone = useIsPhone()
  const { id, title, entries, hasBackgroundWork } = section
  return (
    <MenuSection
      id={id}
      title={title}
      headerRight={
        hasBackgroundWork && runningTasks > 0 ? (
          <span className="qv-background-count">{runningTasks} running</span>
        ) : null
      }
      onCustomizeTools={
        canCustomize ? () => openPanelExclusive(app, { panel: 'tool_menu' }) : undefined
      }
    >
      {entries.map(({ label, icon, destination }) => (
        <MenuEntry
          key={label}
          icon={icon}
          isLimited={isPhone && 'panel' in destination && destination.panel === 'creatives'}
          onClick={() => openPanelOrDialog(app, destination)}
        >
          {label}
        </MenuEntry>
      ))}
      {hasBackgroundWork && <BackgroundTasks />}
    </MenuSection>
  )
}

function BackgroundTasks() {
  const app = useApp()
  return (
    <BackgroundWorkList
      onView={(threadId) => openThread(app, threadId)}
      onEmailReview={(runUuid) =>
        openPanelExclusive(app, { panel: 'email_inbox', target: { runUuid } })
      }
    />
  )
}
