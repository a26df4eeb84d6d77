export { canSaveMenu, saveMenu } from './menus.ts'
export { ToolMenuGroupsEditor } from './ToolMenuGroupsEditor.tsx'
