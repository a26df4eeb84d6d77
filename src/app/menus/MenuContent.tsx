import type { MenuName } from '../state/menus.ts'
import { ConversationsMenu } from './ConversationsMenu.tsx'
import { ToolsMenu } from './ToolsMenu.tsx'

/**
 * Content of both menus. It is a single chunk, loaded right after the page, so that the first click
 * on a menu doesn't have to wait.
 */
export default function MenuContent({ menu }: { menu: MenuName }) {
  return menu === 'tools' ? <ToolsMenu /> : <ConversationsMenu />
}
