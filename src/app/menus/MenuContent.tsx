import type { MenuName } from '../state/menus.ts'
import { ConversationsMenu } from './ConversationsMenu.tsx'
import { ToolsMenu } from './ToolsMenu.tsx'

/** What is in either menu: one file, loaded right after the page, so that the first press needn't wait. */
export default function MenuContent({ menu }: { menu: MenuName }) {
  return menu === 'tools' ? <ToolsMenu /> : <ConversationsMenu />
}
