export { createChecklist, isPending, type Checklist } from './checklist/createChecklist.ts'
export { createDashboard, type Dashboard } from './dashboard/createDashboard.ts'

export { MinimalDashboardPreview } from './MinimalDashboardPreview.tsx'
export { hasSeenTour, watchTourDismissal } from './tour.ts'
export { StartPage } from './start/StartPage.tsx'
