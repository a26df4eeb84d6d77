import { lazyPart } from '../../kit/ui/index.ts'

/** The posts of one site, without a panel frame. */
export const SitePosts = lazyPart(() => import('./posts/SitePosts.tsx'))

/** The recurring programs of one site, or of all sites. */
export const Programs = lazyPart(() => import('./programs/Programs.tsx'), { shape: 'cards' })
