import type { WordPressSite } from '../../kit/panels/index.ts'
import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import {
  anyId,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import { formatDate } from '../../lib/time.ts'
import { getLinkIfSafe } from '../../lib/urls.ts'

/**
 * Reads whether the user has a permission. Only false means no: if the service sends nothing, the
 * permission is granted.
 */
const isPermittedUnlessFalse = (value: unknown) => value !== false

export const readSite: Reader<WordPressSite | undefined> = object({
  id: idAsIs,
  site_name: text,
  site_url: text,
  scheduled_count: number,
  review_count: number,
  published_count: number,
  content_format: text,
  default_status: text,
  can_manage_connection: isPermittedUnlessFalse,
  can_work: isPermittedUnlessFalse,
})

/** A blog post for one site. The service generates its text on the scheduled date. */
export type BlogPost = Read<typeof readPost>
export const readPost = object({
  id: anyId,
  site_id: optional(anyId),
  site_name: text,
  /**
   * The date on which the post is generated, sometimes with a time. The first ten characters are
   * the date.
   */
  scheduled_date: text,
  topic: text,
  keywords: text,
  notes: text,
  word_count: number,
  /** One of `POST_STATUSES`. */
  status: text,
  requires_review: flag,
  generated_title: text,
  /** The post's text as HTML. Empty until the service has generated it. */
  generated_content: text,
  generated_excerpt: text,
  review_flags: list(text),
  error_message: text,
  /** Whether the post can be published. If it is null, the rules in `canPublishBlogPost` apply. */
  can_publish: optional(flag),
  /**
   * Hash of the post's text. Sent when publishing from the preview, to identify the version that
   * the user has read.
   */
  content_hash: optional(idAsIs),
  wp_post_url: getLinkIfSafe,
  published_at: text,
})

interface PostStatus {
  value: string
  label: string
  tone: Tone
}

export const POST_STATUSES: readonly PostStatus[] = [
  { value: 'pending', label: 'Pending', tone: 'neutral' },
  { value: 'generating', label: 'Generating', tone: 'info' },
  { value: 'review', label: 'Review', tone: 'warning' },
  { value: 'approved', label: 'Approved', tone: 'info' },
  { value: 'published', label: 'Published', tone: 'success' },
  { value: 'failed', label: 'Failed', tone: 'error' },
  { value: 'cancelled', label: 'Cancelled', tone: 'neutral' },
]

/**
 * Returns the label and color of a blog post's status. An unknown status is displayed as it was
 * sent, in a neutral color.
 */
export const getBlogPostStatus = ({ status }: Pick<BlogPost, 'status'>): PostStatus =>
  POST_STATUSES.find(({ value }) => value === status) ?? {
    value: status,
    label: status,
    tone: 'neutral',
  }

export const getPostTitle = ({ generated_title, topic }: BlogPost) => generated_title || topic

const UNPUBLISHABLE_STATUSES = ['published', 'cancelled', 'generating']

export const canPublishBlogPost = ({ can_publish, generated_content, status }: BlogPost) =>
  can_publish ?? (generated_content !== '' && !UNPUBLISHABLE_STATUSES.includes(status))

/**
 * Formats the date of a blog post, such as "Mar 5, 2026". Returns "-" if there is no date. Text
 * that can't be parsed is returned unchanged.
 */
export const formatPostDate = (date: string) =>
  formatDate(date, { ifNoZone: 'local' }) || date || '-'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The blog could not be loaded.',
})

export const loadBlogSites = (signal?: AbortSignal) =>
  request('/api/blog-manager/sites/list', {
    signal,
    read: object({ sites: list(readSite), can_manage_connection: isPermittedUnlessFalse }),
    fallbackMessage: 'Failed to load WordPress sites',
  })

const readPosts = object({ posts: list(readPost) })

/**
 * Loads the blog posts of one month, such as "2026-12". If `siteId` is omitted, loads the posts of
 * all sites.
 */
export const loadBlogPostsOfMonth = (
  month: string,
  siteId?: number | string,
  signal?: AbortSignal,
) =>
  request('/admin/blog-manager/calendar', {
    query: { month, site_id: siteId },
    signal,
    read: readPosts,
    fallbackMessage: 'The posts for this month could not be loaded.',
  })

/** Loads the published blog posts of one site. If `siteId` is omitted, loads those of all sites. */
export const loadPublishedPosts = (siteId?: number | string, signal?: AbortSignal) =>
  request('/admin/blog-manager/history', {
    query: siteId ? { site_id: siteId, limit: 50 } : {},
    signal,
    read: readPosts,
    fallbackMessage: 'The history could not be read.',
  })
