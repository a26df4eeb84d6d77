import { lazyPiece } from '../../../kit/ui/index.ts'

export const ProjectNotes = lazyPiece(
  () => import('./ProjectNotesList.tsx'),
  () => null,
)
