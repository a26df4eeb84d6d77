export {
  defineDialog,
  type Dialog,
  type DialogName,
  type DialogProps,
  type ReadyPrompt,
  type RegisteredDialog,
} from './defineDialog.ts'
export {
  definePanel,
  type PanelDefinition,
  type PanelNames,
  type PanelProps,
  type RegisteredPanel,
} from './definePanel.ts'
export type { CreativeChatEvent, OwnHost, PanelHost, PanelNotes } from './panelHost.ts'
export type { AccountMenus, AppFacts, WidthKey } from './appFacts.ts'
export type * from './targets.ts'
