export {
  defineDialog,
  type Dialog,
  type DialogName,
  type DialogProps,
  type RegisteredDialog,
} from './defineDialog.ts'
export { definePanel } from './definePanel.ts'
export type {
  FrameFacts,
  PanelHost,
  PanelNotes,
  PanelProps,
  RegisteredPanel,
  WidthKey,
} from './definePanel.ts'
export type * from './targets.ts'
