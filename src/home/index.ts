export { DashboardSettingsButton } from './DashboardSettingsButton.tsx'
export { MinimalDashboardPreview } from './MinimalDashboardPreview.tsx'
export { QuickActionsGrid, type QuickAction } from './QuickActionsGrid.tsx'
