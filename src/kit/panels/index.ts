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
