import { House, LogOut } from 'lucide-react'
import { useBackgroundTaskCounts } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { openDashboard } from '../panels/showChatAndNavigate.ts'
import type { AccountState } from '../state/account.ts'
import { useApp } from '../state/useApp.ts'
import { MenuEntry } from './MenuEntry.tsx'
import { ChatModelSection } from './ChatModelSection.tsx'
import { getVisibleToolSections } from './getVisibleToolSections.ts'
import { ToolsSection } from './ToolsSection.tsx'

/** Menu of all tools that the user has access to. */
export function ToolsMenu() {
  const app = useApp()
  const { account, dialogs } = app
  const accountState = useStore(account)
  const workCounts = useBackgroundTaskCounts()
  return (
    <>
      <CurrentUserInfo {...accountState} />
      <MenuEntry icon={<House />} onClick={() => openDashboard(app)}>
        <strong>Dashboard</strong>
      </MenuEntry>
      <ChatModelSection account={accountState} />
      {getVisibleToolSections(accountState, workCounts.listed).map((section) => (
        <ToolsSection
          key={section.id}
          section={section}
          canCustomize={section.canCustomize?.(accountState) === true}
          runningTasks={workCounts.active}
        />
      ))}
      <MenuEntry icon={<LogOut />} tone="danger" onClick={() => dialogs.show({ name: 'logout' })}>
        Logout
      </MenuEntry>
    </>
  )
}

function CurrentUserInfo({ user, role }: AccountState) {
  return (
    <dl className="qv-menu-user">
      <div>
        <dt>USER:</dt>
        <dd>{user?.name?.trim().split(/\s+/)[0] || 'User'}</dd>
      </div>
      <div>
        <dt>ROLE:</dt>
        <dd>{role.charAt(0).toUpperCase() + role.slice(1)}</dd>
      </div>
    </dl>
  )
}
