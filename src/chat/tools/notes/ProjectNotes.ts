/*
 * Loads the notes list by dynamic import, separately from its users.
 */
import { lazyComponent } from '../../../kit/ui/index.ts'

export const ProjectNotes = lazyComponent(
  () => import('./ProjectNotesList.tsx'),
  () => null,
)
