import { House } from 'lucide-react'
import { Button } from '../../kit/ui/index.ts'
import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import type { AccountState } from '../state/account.ts'
import type { Panels } from '../state/panels.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { MenuEntry } from './MenuEntry.tsx'
import { MenuFrame } from './MenuFrame.tsx'
import { MenuSection } from './MenuSection.tsx'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.ts'

/** The launcher of all tools that the user may open. */
export function ToolsMenu() {
  const app = useApp()
  const account = useStore(app.account, (state) => state)
  const startNew = () => {
    app.menus.close()
    app.chat.startNew('dashboard')
  }
  return (
    <MenuFrame menu="tools" id="qv-slide-menu" label="Tools" toggleId="qv-right-toggle">
      <UserBox {...account} />
      <MenuEntry icon={<House />} onClick={startNew}>
        <strong>Dashboard</strong>
      </MenuEntry>
      {offeredSections(account, app.panels).map((section) => (
        <Tools key={section.id} section={section} account={account} />
      ))}
      <Button tone="danger" onClick={() => app.dialogs.show({ name: 'logout' })}>
        Logout
      </Button>
    </MenuFrame>
  )
}

function Tools({ section, account }: { section: ToolSection; account: AccountState }) {
  const app = useApp()
  const { id, title, canCustomize, entries } = section
  const customize = () => openPanelExclusive(app, { panel: 'tool_menu' })
  const offersCustomize = app.panels.definition('tool_menu') && canCustomize?.(account)
  return (
    <MenuSection id={id} title={title} onCustomizeTools={offersCustomize ? customize : undefined}>
      {entries.map(({ label, icon, opens }) => (
        <MenuEntry key={label} icon={icon} onClick={() => openPanelExclusive(app, opens)}>
          {label}
        </MenuEntry>
      ))}
    </MenuSection>
  )
}

function UserBox({ user, role }: AccountState) {
  return (
    <dl className="qv-menu-user">
      <div>
        <dt>USER:</dt>
        <dd>{user?.name?.split(' ')[0] || 'User'}</dd>
      </div>
      <div>
        <dt>ROLE:</dt>
        <dd>{role.charAt(0).toUpperCase() + role.slice(1)}</dd>
      </div>
    </dl>
  )
}

/** Neither a tool that the user may not open nor an empty section. */
function offeredSections(account: AccountState, panels: Panels): ToolSection[] {
  const isOffered = ({ opens, isFor }: ToolEntry) =>
    panels.definition(opens.panel) !== undefined && (isFor?.(account) ?? true)
  return TOOL_SECTIONS.filter(({ isFor }) => isFor?.(account) ?? true)
    .map((section) => ({ ...section, entries: section.entries.filter(isOffered) }))
    .filter(({ entries }) => entries.length > 0)
}
