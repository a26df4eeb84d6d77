import { lazyPiece } from '../../kit/ui/index.ts'

/** The project page is part of the initial bundle, but the calendar isn't. */
export const ProjectCalendarSection = lazyPiece(
  () => import('./project/ProjectCalendarSection.tsx'),
  () => null,
)

/** Selects the calendar for the user, or for one of their goals, plans or projects. */
export const CalendarDestinationPicker = lazyPiece(
  () => import('./destination/CalendarDestinationPicker.tsx'),
  () => null,
)
