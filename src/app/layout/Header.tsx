import { House, LayoutGrid } from 'lucide-react'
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
        <button
          type="button"
          aria-label="Open Dashboard"
          title="Dashboard"
          onClick={() => chat.startNew('dashboard')}
        >
          <House aria-hidden />
        </button>
      </div>
      <HeaderTitle />
      <div className="qv-header-zone">
        <button
          type="button"
          id="qv-right-toggle"
          aria-label="Open tools and settings"
          title="Tools & Settings"
          aria-expanded={openMenu === 'tools'}
          aria-controls="qv-slide-menu"
          onClick={() => menus.toggle('tools')}
        >
          <LayoutGrid aria-hidden />
        </button>
      </div>
    </header>
  )
}
