import { lazySection } from '../../kit/ui/index.ts'

/** The posts of one site, without a panel frame. */
export const SitePosts = lazySection(() => import('./posts/SitePosts.tsx'))

/** The recurring programs of one site, or of all sites. */
export const Programs = lazySection(() => import('./programs/Programs.tsx'), { shape: 'cards' })
