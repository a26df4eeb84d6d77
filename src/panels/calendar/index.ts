import { lazyPiece } from '../../kit/ui/index.ts'

/** The project page is part of the first load, the calendar isn't. */
export const ProjectCalendarSection = lazyPiece(
  () => import('./project/ProjectCalendarSection.tsx'),
  () => null,
)

/** Which calendar serves the user, or one of their goals, plans or projects. */
export const CalendarDestinationPicker = lazyPiece(
  () => import('./destination/CalendarDestinationPicker.tsx'),
  () => null,
)
