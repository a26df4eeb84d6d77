import { lazyPiece, Skeleton } from '../../kit/ui/index.ts'

/** The posts of one site, without a frame around them. */
export const SitePosts = lazyPiece(
  () => import('./posts/SitePosts.tsx'),
  () => <Skeleton />,
)

/** The recurring plans of one site, or of all. */
export const Programs = lazyPiece(
  () => import('./programs/Programs.tsx'),
  () => <Skeleton shape="cards" />,
)
