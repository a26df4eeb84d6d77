import { lazySection } from '../../kit/ui/index.ts'

/**
 * Lists the blog posts of one site. Has no panel header of its own, so that it can be part of other
 * panels.
 */
export const SitePosts = lazySection(() => import('./posts/SitePosts.tsx'))

/**
 * Lists the programs of one site, or of all sites. In a program, the service regularly writes blog
 * posts.
 */
export const Programs = lazySection(() => import('./programs/Programs.tsx'), { shape: 'cards' })
