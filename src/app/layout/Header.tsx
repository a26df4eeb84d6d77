import { Bell, House, LayoutGrid, MessageCircle } from 'lucide-react'
import './header.css'

export function Header() {
  return (
    <header id="qv-app-header" className="qv-header">
      <div className="qv-header-zone">
        <button
          type="button"
          id="qv-left-toggle"
          aria-label="Open conversations"
          title="Conversations"
        >
          <MessageCircle aria-hidden />
        </button>
        <button type="button" aria-label="Open Dashboard" title="Dashboard">
          <House aria-hidden />
        </button>
      </div>
      <div className="qv-header-title">Quorvin</div>
      <div className="qv-header-zone">
        <button type="button" data-qv-notifications-trigger title="No new messages">
          <Bell aria-hidden />
        </button>
        <button
          type="button"
          id="qv-right-toggle"
          aria-label="Open tools and settings"
          title="Tools & Settings"
        >
          <LayoutGrid aria-hidden />
        </button>
      </div>
    </header>
  )
}
