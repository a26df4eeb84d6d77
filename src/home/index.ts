export { createDashboard, type Dashboard } from './dashboard/createDashboard.ts'
export { isMinimalDashboardTemplate } from './isMinimalDashboardTemplate.ts'
export { MinimalDashboardPreview } from './MinimalDashboardPreview.tsx'
export { StartPage } from './start/StartPage.tsx'
