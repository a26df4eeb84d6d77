export { canSaveToolMenu, saveToolMenu } from './menus.ts'
export { ToolMenuGroupsEditor } from './ToolMenuGroupsEditor.tsx'
