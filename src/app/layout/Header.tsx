import { House, LayoutGrid, MessageCircle } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { HeaderTitle } from './HeaderTitle.tsx'
import './header.css'

export function Header() {
  const { chat, menus } = useApp()
  const openMenu = useStore(menus, ({ open }) => open)
  return (
    <header id="qv-app-header" className="qv-header">
      <div className="qv-header-zone">
        <IconButton
          id="qv-left-toggle"
          icon={<MessageCircle />}
          label="Open conversations"
          title="Conversations"
          aria-expanded={openMenu === 'conversations'}
          aria-controls="qv-left-menu"
          onClick={() => menus.toggle('conversations')}
        />
        <IconButton
          icon={<House />}
          label="Open Dashboard"
          title="Dashboard"
          onClick={() => chat.startNew('dashboard')}
        />
      </div>
      <HeaderTitle />
      <div className="qv-header-zone">
        <IconButton
          id="qv-right-toggle"
          icon={<LayoutGrid />}
          label="Open tools and settings"
          title="Tools & Settings"
          aria-expanded={openMenu === 'tools'}
          aria-controls="qv-slide-menu"
          onClick={() => menus.toggle('tools')}
        />
      </div>
    </header>
  )
}
