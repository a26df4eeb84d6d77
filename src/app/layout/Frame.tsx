import { Conversation } from '../../chat/index.ts'
import { OpenDialog } from '../dialogs/OpenDialog.tsx'
import { ConversationsMenu } from '../menus/ConversationsMenu.tsx'
import { ToolsMenu } from '../menus/ToolsMenu.tsx'
import { PanelSlots } from '../panels/PanelSlots.tsx'
import { ChatColumn } from './ChatColumn.tsx'
import { Header } from './Header.tsx'
import './frame.css'

/** The one screen. What stands here is drawn once; each part follows the state that it shows. */
export function Frame() {
  return (
    <div className="qv-frame">
      <Header />
      <ChatColumn>
        <Conversation />
      </ChatColumn>
      <PanelSlots />
      <ConversationsMenu />
      <ToolsMenu />
      <OpenDialog />
    </div>
  )
}
