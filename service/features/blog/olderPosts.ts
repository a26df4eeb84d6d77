/*
 * Answers requests for the articles on the website itself, from a fixed list. With wp_post_id the
 * response is one article with its full content; otherwise it is a page of matches with excerpts
 * instead. The posts are rebuilt on every call, so their dates keep their distance from today.
 */
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse } from '../../world/refusal.ts'
import { matchesSearch } from '../../world/search.ts'
import type { BlogSite } from './sites.ts'

/** Returns articles that were on a website before it was connected. They are read-only. */
export function getOlderPostsResponse({ site_url: address }: BlogSite, query: URLSearchParams) {
  // An id is the position in OLDER plus one, so an id from a list response finds the same article
  // later only while that order stays.
  const posts = OLDER.map(({ days, ...post }, index) => ({
    id: index + 1,
    date: `${dateFromNow(-days)}T10:00:00`,
    status: 'publish',
    excerpt: post.content.split('\n')[0] ?? '',
    ...post,
  }))
  // Ids are compared as text: “2” finds the second article, “02” gives a 404.
  const requestedId = query.get('wp_post_id')
  if (requestedId) {
    const post = posts.find(({ id }) => String(id) === requestedId)
    if (!post) throw refuse(404, 'The website doesn’t have this post.')
    const { id, excerpt: _excerpt, ...facts } = post
    const url = `${address}/?p=${id}`
    return {
      success: true,
      post: { ...facts, url, image_url: null, image_note: '', truncated: false },
    }
  }
  const status = query.get('status') || 'publish'
  const matches = posts
    .filter((post) => status === 'any' || post.status === status)
    .filter(({ title, content }) => matchesSearch(query, title, content))
  const { rows, pagination } = paginate(matches, query, 20)
  return {
    success: true,
    total: pagination.total,
    page: pagination.page,
    total_pages: pagination.last_page,
    posts: rows.map(({ content: _content, ...post }) => post),
  }
}

/**
 * Newest first; nothing here sorts them. The text before the line break becomes the excerpt.
 */
const OLDER = [
  {
    days: 410,
    title: 'We have moved to Harbor Street',
    content: 'The yard has more room for slate now.\nCome by between seven and nine.',
  },
  {
    days: 520,
    title: 'A new van, and who drives it',
    content:
      'Tom has looked after our customers since spring.\nYou can reach him at the same number as before.',
  },
  {
    days: 700,
    title: 'Twenty years of Brightwater',
    content: 'It all started with a ladder and a borrowed truck.\nThank you for every roof since.',
  },
]
