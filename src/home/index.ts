export {
  createChecklistStore,
  hasRemainingChecklistSteps,
  type Checklist,
} from './checklist/createChecklistStore.ts'
export { createDashboardStore, type Dashboard } from './dashboard/createDashboardStore.ts'
export { MinimalDashboardPreview } from './MinimalDashboardPreview.tsx'
export { hasSeenTour, watchTourDismissal } from './tour.ts'
export { StartPage } from './start/StartPage.tsx'
