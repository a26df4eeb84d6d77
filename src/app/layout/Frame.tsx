import { useState } from 'react'
import { ChatProvider } from '../../chat/index.ts'
import { Dialogs } from '../dialogs/Dialogs.tsx'
import { ConversationsMenu } from '../menus/ConversationsMenu.tsx'
import { ToolsMenu } from '../menus/ToolsMenu.tsx'
import { createPanelHost } from '../panels/panelHost.ts'
import { PanelSlots } from '../panels/PanelSlots.tsx'
import { useApp } from '../state/useApp.ts'
import { ConversationPlace } from '../views/ConversationPlace.tsx'
import { ChatColumn } from './ChatColumn.tsx'
import { Header } from './Header.tsx'
import './frame.css'

/** The one screen. What stands here is drawn once; each part follows the state that it shows. */
export function Frame() {
  const app = useApp()
  const [host] = useState(() => createPanelHost(app))
  return (
    <ChatProvider chat={app.chat} host={host}>
      <div className="qv-frame">
        <Header />
        <ChatColumn>
          <ConversationPlace />
        </ChatColumn>
        <PanelSlots host={host} />
        <ConversationsMenu />
        <ToolsMenu />
        <Dialogs host={host} />
      </div>
    </ChatProvider>
  )
}
