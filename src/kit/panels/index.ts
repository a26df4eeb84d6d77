export {
  defineDialog,
  type Dialog,
  type DialogName,
  type DialogProps,
  type ReadyPrompt,
  type RegisteredDialog,
} from './defineDialog.ts'
export { definePanel } from './definePanel.ts'
export type {
  AccountMenus,
  CreativeChatEvent,
  AppFacts,
  OwnHost,
  PanelDefinition,
  PanelHost,
  PanelNames,
  PanelNotes,
  PanelProps,
  RegisteredPanel,
  WidthKey,
} from './definePanel.ts'
export type * from './targets.ts'
