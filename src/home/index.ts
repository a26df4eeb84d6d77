export { DashboardSettingsButton } from './DashboardSettingsButton.tsx'
export { MinimalDashboardPreview } from './MinimalDashboardPreview.tsx'
