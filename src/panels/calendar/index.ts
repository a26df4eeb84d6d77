import { lazyComponent } from '../../kit/ui/index.ts'

/**
 * The calendar in a project's page. Its code is only loaded when it is needed, because the project
 * page is part of the initial bundle, but the calendar isn't.
 */
export const ProjectCalendarSection = lazyComponent(
  () => import('./project/ProjectCalendarSection.tsx'),
  () => null,
)

/** Lets the user choose their primary calendar, or the calendar for a goal, plan or project. */
export const CalendarDestinationPicker = lazyComponent(
  () => import('./destination/CalendarDestinationPicker.tsx'),
  () => null,
)
