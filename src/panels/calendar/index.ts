import { lazyComponent } from '../../kit/ui/index.ts'

/** The project page is part of the initial bundle, but the calendar isn't. */
export const ProjectCalendarSection = lazyComponent(
  () => import('./project/ProjectCalendarSection.tsx'),
  () => null,
)

/** Selects the calendar for the user, or for one of their goals, plans or projects. */
export const CalendarDestinationPicker = lazyComponent(
  () => import('./destination/CalendarDestinationPicker.tsx'),
  () => null,
)
