/*
 * Builds the dashboard rows and cards for Mailchimp, scheduled website posts and the blog. The
 * Mailchimp selectors work from a single connection status, whereas the others work from lists
 * whose incoming order is kept. Missing data leads to fallback texts and links, so each module
 * still has something to show and a place to go.
 */
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { Selector } from '../../useDashboardSection.ts'
import { formatAppointmentDateTime, joinWithMiddleDots, replaceUnderscores } from '../../labels.ts'
import type { CardData, RowData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

/**
 * Keyed by the status as it is stored. A status without an entry, including the empty one, is
 * shown as "Not connected".
 */
const MAILCHIMP_STATUS_TEXTS: Record<string, string> = {
  connected: 'Connected · open the existing Mailchimp workspace',
  needs_attention: 'Connection needs attention',
  pending: 'Connection pending',
}

export const selectMailchimpRow: Selector<RowData> = (getSection) => {
  // The integration may be missing altogether. The empty string then matches none of the statuses,
  // so the row isn't urgent and leads to the integrations panel.
  const status = getSection('integration_widgets')['mailchimp']?.status ?? ''
  return {
    label: 'Mailchimp',
    detail: MAILCHIMP_STATUS_TEXTS[status] ?? 'Not connected',
    urgent: status === 'needs_attention',
    target: { panel: status === 'connected' ? 'newsletters' : 'integrations' },
  }
}

export const selectMailchimpCard: Selector<CardData> = (getSection) => {
  // The row tells several states apart, but the card knows only connected or not: a pending
  // connection gets the same text and button as none. The text goes in `empty` in both cases,
  // since this card has no lines.
  const isConnected = getSection('integration_widgets')['mailchimp']?.status === 'connected'
  const target: LinkTarget = { panel: 'integrations' }
  return {
    empty: isConnected
      ? 'Connected. Open Newsletters to manage your Mailchimp work.'
      : 'Mailchimp is not connected.',
    buttons: isConnected
      ? [
          { label: 'Open Integrations', target, quiet: true },
          { label: 'Open Newsletters', target: { panel: 'newsletters' } },
        ]
      : [{ label: 'Connect in Integrations', target, quiet: true }],
  }
}

const POSTS: LinkTarget = { panel: 'websitePosts' }

export const selectPostsRow: Selector<RowData> = (getSection) => {
  const { posts } = getSection('website_posts')
  // The first post supplies the detail, while the label counts the whole list. A date without a
  // time is fine: "2026-12-24" is shown as "Dec 24".
  const [first] = posts
  return {
    label: formatCountWithNoun(posts.length, 'upcoming website post'),
    detail: first
      ? joinWithMiddleDots(first.title, formatAppointmentDateTime(first.scheduled_date))
      : 'No upcoming locally scheduled Website Manager post',
    target: POSTS,
  }
}

export const selectPostsCard: Selector<CardData> = (getSection) => {
  // Up to four posts are listed. Their lines all open the same panel, so the target doesn't
  // identify the post.
  const { posts } = getSection('website_posts')
  return {
    groups: [
      {
        lines: posts.slice(0, 4).map((post) => ({
          id: post.id,
          title: post.title,
          detail: joinWithMiddleDots(
            post.site_name,
            formatAppointmentDateTime(post.scheduled_date),
            replaceUnderscores(post.status),
          ),
          target: POSTS,
        })),
      },
    ],
    empty:
      posts.length > 0
        ? undefined
        : 'No upcoming locally scheduled Website Manager posts are available.',
    buttons: [{ label: 'Open Website Posts', target: POSTS }],
  }
}

const BLOG = '/blog'
const ABOUT_BLOG = 'Product news, ideas, and practical guides'

export const selectBlogRow: Selector<RowData> = (getSection) => {
  // Title, excerpt and URL each have their own fallback, and `||` makes it apply to empty strings
  // too. A post without a URL therefore leads to the blog's start page.
  const [first] = getSection('blog_posts')
  return {
    label: first?.title || 'Quorvin Blog',
    detail: first
      ? `${first.reading_time_minutes} min read · ${first.excerpt || 'Open the latest Quorvin article'}`
      : ABOUT_BLOG,
    target: { link: first?.url || BLOG },
  }
}

export const selectBlogCard: Selector<CardData> = (getSection) => {
  // All articles are listed, with the slug as id. Unlike in the row, an article without a URL gets
  // no link, as the card has a separate one to the blog.
  const articles = getSection('blog_posts')
  return {
    link: { label: 'Open the Quorvin Blog', href: BLOG },
    groups: [
      {
        lines: articles.map(({ slug, title, url, excerpt, reading_time_minutes: minutes }) => ({
          id: slug,
          title,
          detail: joinWithMiddleDots(`${minutes} min read`, excerpt),
          target: url ? { link: url } : undefined,
        })),
      },
    ],
    empty:
      articles.length > 0
        ? undefined
        : `${ABOUT_BLOG}\nNo published article is available yet. The public Quorvin Blog opens in a new browser tab.`,
  }
}
