import type { MenuName } from '../state/menus.ts'
import { ConversationsMenu } from './ConversationsMenu.tsx'
import { ToolsMenu } from './ToolsMenu.tsx'

/** What stands in a menu. Both come in one file, after the page: the first press finds them there. */
export default function MenuContent({ menu }: { menu: MenuName }) {
  return menu === 'tools' ? <ToolsMenu /> : <ConversationsMenu />
}
