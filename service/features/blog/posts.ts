/*
 * Holds the table of blog posts and answers the calendar, history and dashboard from it. The table
 * starts with the sample posts, attached to the first site, and is sorted with the latest date
 * first, so views that begin with the earliest post reverse it. Site names aren’t stored with a
 * post but looked up for each response. The exported helpers receive the table as an argument and
 * narrow it to one site.
 */
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import type { Table, World } from '../../world/world.ts'
import dashboard from '../home/dashboard.ts'
import { SAMPLE } from './sample.ts'
import blogSites from './sites.ts'

/** A blog post. The service generates its text and publishes it on the scheduled date. */
export interface BlogPost {
  id: number
  site_id: number
  /**
   * Starts with the year, month and day and may carry a time after them, so code compares it as
   * text or by prefix.
   */
  scheduled_date: string
  topic: string
  keywords: string
  notes: string
  word_count: number
  status: PostStatus
  requires_review: boolean
  /**
   * Null until an article exists; views then show the topic instead.
   */
  generated_title: string | null
  generated_content: string | null
  generated_excerpt: string | null
  review_flags: string[]
  error_message: string | null
  content_hash: string | null
  wp_post_url: string | null
  published_at: string | null
}

type PostStatus =
  | 'pending'
  | 'generating'
  | 'review'
  | 'approved'
  | 'published'
  | 'failed'
  | 'cancelled'

/**
 * Posts in review are left out because they are counted separately. Failed and cancelled posts are
 * in none of the counts.
 */
const WAITING_STATUSES: readonly PostStatus[] = ['pending', 'generating', 'approved']

export default function blogPosts(world: World): Table<BlogPost> {
  // This lookup runs during setup, so blogSites may look up blogPosts only inside its handlers;
  // otherwise the two would wait for each other.
  const sites = world.use(blogSites)
  const posts = world.table<BlogPost>({
    item: 'post',
    blank: DEFAULT_FIELDS,
    // Text order equals date order because the year comes first. On equal dates, the higher id
    // wins.
    sort: (a, b) => b.scheduled_date.localeCompare(a.scheduled_date) || b.id - a.id,
  })
  const [roofing] = sites.all()
  if (roofing) for (const post of SAMPLE) posts.add({ ...post, site_id: roofing.id })

  // A post whose site can’t be found still appears, without a site name.
  const addSiteName = (post: BlogPost) => ({
    ...post,
    site_name: sites.find(post.site_id)?.site_name,
  })
  const filterPostsBySite = (query: URLSearchParams) =>
    posts.all().filter((post) => matchesFilter(query, 'site_id', post.site_id))

  world.on('GET /admin/blog-manager/calendar', ({ query }) => {
    // The first seven characters of a date are its year and month, as in “2025-03”.
    const month = query.get('month') ?? dateFromNow(0).slice(0, 7)
    const matches = filterPostsBySite(query).filter((post) => post.scheduled_date.startsWith(month))
    return { posts: matches.toReversed().map(addSiteName) }
  })
  world.on('GET /admin/blog-manager/history', ({ query }) => {
    const matches = filterPostsBySite(query).filter(({ status }) => status === 'published')
    // A missing, zero or non-numeric limit becomes 100.
    return { posts: matches.slice(0, Number(query.get('limit')) || 100).map(addSiteName) }
  })

  // Reversing has to come before slicing; otherwise the five posts furthest in the future would
  // remain instead of the next five.
  world.use(dashboard).registerSection('website_posts', () => ({
    posts: posts
      .all()
      .filter(
        (post) => WAITING_STATUSES.includes(post.status) && post.scheduled_date >= dateFromNow(0),
      )
      .toReversed()
      .slice(0, 5)
      .map((post) => ({
        id: post.id,
        title: post.generated_title ?? post.topic,
        site_name: sites.find(post.site_id)?.site_name,
        scheduled_date: post.scheduled_date,
        status: post.status,
      })),
  }))
  return posts
}

/** Counts the posts of a site by status, for the list of sites. */
export function countPostsByStatus(posts: Table<BlogPost>, siteId: number) {
  const countPostsWithStatus = (...statuses: PostStatus[]) =>
    posts.all().filter((post) => post.site_id === siteId && statuses.includes(post.status)).length
  return {
    scheduled_count: countPostsWithStatus(...WAITING_STATUSES),
    review_count: countPostsWithStatus('review'),
    published_count: countPostsWithStatus('published'),
  }
}

/** Returns one page of the list of a site's blog posts, with the filters of the request. */
export function getPostsPage(posts: Table<BlogPost>, siteId: number, query: URLSearchParams) {
  const matches = posts
    .all()
    .filter((post) => post.site_id === siteId && matchesFilter(query, 'status', post.status))
    .filter((post) => matchesSearch(query, post.topic, post.generated_title, post.keywords))
  // Filtering comes first, so the totals cover just the matching posts.
  const { rows, pagination } = paginate(matches, query, 20)
  return { posts: rows, pagination: { ...pagination, total_pages: pagination.last_page } }
}

/**
 * The site, date and topic have no default, so they come from whoever adds the post.
 */
const DEFAULT_FIELDS = {
  keywords: '',
  notes: '',
  word_count: 500,
  status: 'pending',
  requires_review: false,
  generated_title: null,
  generated_content: null,
  generated_excerpt: null,
  review_flags: [],
  error_message: null,
  content_hash: null,
  wp_post_url: null,
  published_at: null,
} satisfies Partial<BlogPost>
