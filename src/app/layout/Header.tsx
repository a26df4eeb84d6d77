import { House, LayoutGrid, MessageCircle } from 'lucide-react'
import { NotificationsBell, ResearchProgressButton } from '../../chat/index.ts'
import { hasRemainingChecklistSteps } from '../../home/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { IconButton, type IconButtonProps } from '../../kit/ui/index.ts'
import { showChatAndNavigate, openDashboard } from '../panels/showChatAndNavigate.ts'
import type { MenuName } from '../state/menus.ts'
import { useApp } from '../state/useApp.ts'
import { HeaderTitle } from './HeaderTitle.tsx'
import { SetupGuideButton } from './SetupGuideButton.tsx'
import './header.css'

export function Header() {
  return (
    <header id="qv-app-header" className="qv-header">
      <SkipToMessageFieldLink />
      <div className="qv-header-zone">
        <MenuToggle
          id="qv-left-toggle"
          menu="conversations"
          controls="qv-left-menu"
          icon={<MessageCircle />}
          label="Open conversations"
          title="Conversations"
        />
        <DashboardOrSetupButton />
      </div>
      <HeaderTitle />
      <div className="qv-header-zone">
        <ResearchProgressButton />
        <NotificationsBell />
        <MenuToggle
          id="qv-right-toggle"
          menu="tools"
          controls="qv-slide-menu"
          icon={<LayoutGrid />}
          label="Open tools and settings"
          title="Tools & Settings"
        />
      </div>
    </header>
  )
}

/** Skip link to the message field for keyboard users. Folder pages have no message field. */
function SkipToMessageFieldLink() {
  const app = useApp()
  const hasField = useStore(app.chat, ({ view }) => view !== 'folder')
  if (!hasField) return null
  // Wait until the panel that covers the message field has been removed, because a covered field
  // can't be focused.
  const focusMessageField = () => setTimeout(() => document.getElementById('qv-message')?.focus())
  return (
    <a
      className="qv-way-to-message"
      href="#qv-message"
      onClick={(event) => {
        event.preventDefault()
        showChatAndNavigate(app, focusMessageField)
      }}
    >
      Go to message field
    </a>
  )
}

interface MenuToggleProps extends IconButtonProps {
  menu: MenuName
  controls: string
}

function MenuToggle({ menu, controls, ...button }: MenuToggleProps) {
  const { menus } = useApp()
  const isOpen = useStore(menus, ({ open }) => open === menu)
  return (
    <IconButton
      {...button}
      aria-expanded={isOpen}
      aria-controls={controls}
      onClick={() => menus.toggle(menu)}
    />
  )
}

/**
 * Button that opens the dashboard. Until the account's setup is finished, it is replaced by a
 * button that opens the setup.
 */
function DashboardOrSetupButton() {
  const app = useApp()
  const { isLoading, isUnfinished } = useStore(app.checklist, (state) => ({
    isLoading: state.isLoading,
    isUnfinished: hasRemainingChecklistSteps(state),
  }))
  if (isLoading) return null
  if (isUnfinished) return <SetupGuideButton />
  return (
    <IconButton
      icon={<House />}
      label="Open Dashboard"
      title="Dashboard"
      onClick={() => {
        openDashboard(app)
        // Move the focus to the page, as the menus do, so that screen readers announce the
        // dashboard.
        document.querySelector('main')?.focus({ preventScroll: true })
      }}
    />
  )
}
