import { lazyPart } from '../../kit/ui/index.ts'

/** The posts of one site, without a frame around them. */
export const SitePosts = lazyPart(() => import('./posts/SitePosts.tsx'))

/** The recurring plans of one site, or of all. */
export const Programs = lazyPart(() => import('./programs/Programs.tsx'), { shape: 'cards' })
