import type { MenuName } from '../state/menus.ts'
import { ConversationsMenu } from './ConversationsMenu.tsx'
import { ToolsMenu } from './ToolsMenu.tsx'

/**
 * Content of the conversations menu or the tools menu. Both are in one chunk that is loaded right
 * after the page, so that the first click on a menu doesn't have to wait.
 */
export default function MenuContent({ menu }: { menu: MenuName }) {
  return menu === 'tools' ? <ToolsMenu /> : <ConversationsMenu />
}
