import { lazyPiece } from '../../../kit/ui/index.ts'

/** The menu that holds it is there from the start; its code comes after the page. */
export const BackgroundWorkList = lazyPiece(
  () => import('./BackgroundWorkList.tsx'),
  () => null,
)
