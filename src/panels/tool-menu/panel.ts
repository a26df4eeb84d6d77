/*
 * Registers the tool menu panel, passes it the two menus that the app holds, and hands each saved
 * menu back to the host under its own key.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const toolMenu = definePanel({
  id: 'tool_menu',
  load: () => import('./CustomizeToolsPanel.tsx'),
  names: { assistant: 'customize_tools' },
  leaveQuestion: 'Discard unsaved Tool Menu changes?',
  selectAppFacts: ({ toolMenu: tools, workspaceMenu: workspace }) => ({ tools, workspace }),
  props: (host, _on, { tools, workspace }) => ({
    tools,
    workspace,
    onToolsSaved: (menu) => host.changeMenus({ toolMenu: menu }),
    onWorkspaceSaved: (menu) => host.changeMenus({ workspaceMenu: menu }),
  }),
})
