export { definePanel } from './definePanel.ts'
export type { FrameFacts, PanelHost, PanelProps, RegisteredPanel } from './definePanel.ts'
export type * from './targets.ts'
