/*
 * Lets the assistant describe blog posts and websites and carry out requests on posts. Posts and
 * sites become entries with a title, details and hints. An act receives the id of an entry, loads
 * the post, and returns a reply together with an event that reports the change. Renaming and
 * approving change the table of posts directly, while writing and publishing go through
 * blogWriting.
 */
import type { Answer } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Act, Entry, Topic } from '../../assistant/topics.ts'
import { capitalize } from '../../assistant/words.ts'
import { dateFromNow } from '../../company/dates.ts'
import { htmlToText } from '../../company/plainText.ts'
import type { World } from '../../world/world.ts'
import blogPosts, { countPostsByStatus, type BlogPost } from './posts.ts'
import blogSites from './sites.ts'
import blogWriting from './writing.ts'

/**
 * Only null falls back to the topic; an empty generated title would be kept.
 */
export const getPostTitle = ({ generated_title: title, topic }: BlogPost) => title ?? topic

/**
 * Suggests “write it” only if the article isn’t already being generated.
 */
const getUnwrittenPostMessage = (post: BlogPost) =>
  post.status === 'generating'
    ? `I’m writing “${getPostTitle(post)}” now. You’ll find it under Scheduled Posts in a moment.`
    : `“${getPostTitle(post)}” hasn’t been written yet. Say “write it” to get started.`

/**
 * Creates an action that the assistant can perform on a blog post. `answer` performs it and returns
 * the reply. It has to ask the user for confirmation before it publishes anything.
 */
function createBlogPostAction(
  pattern: RegExp,
  answer: (world: World, post: BlogPost, sentence: string) => Answer,
): Act {
  return {
    pattern,
    answer({ world }, { id }, { sentence }) {
      // The entry is a snapshot, so the post is loaded again by its id before `answer` works with
      // it.
      const post = world.use(blogWriting).getChangeablePost(id)
      // The answer is spread last, so events of its own would replace this default one.
      return {
        events: [createResourceChangedEvent('websites', post.id)],
        ...answer(world, post, sentence),
      }
    },
  }
}

const acts: readonly Act[] = [
  createBlogPostAction(/\b(?:change|rename)\b.* to ./i, (world, post, sentence) => {
    // The lazy pattern cuts everything up to the first “ to ”, and one final period or exclamation
    // mark goes: “rename it to gutter care!” leaves “gutter care”, which is then capitalized.
    const topic = capitalize(sentence.replace(/^.*? to /i, '').replace(/[.!]$/, ''))
    if (post.status === 'published')
      return { text: `“${getPostTitle(post)}” is already online. You can change it in WordPress.` }
    // The old article doesn’t fit the new topic, so its text is cleared. With the title null,
    // getPostTitle shows the new topic, and without content the post can be generated again.
    world.use(blogPosts).change(post.id, {
      ...{ topic, status: 'pending', content_hash: null },
      ...{ generated_title: null, generated_excerpt: null, generated_content: null },
    })
    return { text: `The post is now about “${topic}” and will be rewritten.` }
  }),
  createBlogPostAction(/\bapprove\b/i, (world, post) => {
    if (!post.generated_content) return { text: getUnwrittenPostMessage(post) }
    if (post.status === 'review') world.use(blogPosts).change(post.id, { status: 'approved' })
    return { text: `“${getPostTitle(post)}” is approved and will be published on its date.` }
  }),
  createBlogPostAction(
    /\b(?:generate|write) (?:it|this|the \w+ (?:blog )?post)\b/i,
    (world, post) => {
      // Existing text is never overwritten here. To get a new article, the user changes the topic,
      // which clears the old one.
      if (post.generated_content) return { text: `“${getPostTitle(post)}” is already written.` }
      if (post.status === 'generating') return { text: getUnwrittenPostMessage(post) }
      world.use(blogWriting).generateArticle(post.id)
      return {
        steps: ['Writing the article…'],
        text: `I’m writing “${post.topic}” now. You’ll find it under Scheduled Posts in a moment. It won’t go online until you publish it.`,
      }
    },
  ),
  createBlogPostAction(/\bpublish\b/i, (world, post) => {
    if (post.status === 'published') return { text: `“${getPostTitle(post)}” is already online.` }
    if (!post.generated_content) return { text: getUnwrittenPostMessage(post) }
    const site = world.use(blogSites).find(post.site_id)?.site_name ?? 'your website'
    const answer = {
      text: `**${getPostTitle(post)}** would be published on ${site}:\n\n${getArticleText(post)}`,
    }
    // The post stays as it is until the user agrees; the callback does the publishing. Before
    // that, the user sees the whole text and the name of the site.
    return addYesNoQuestion(answer, 'Should I publish it?', () => {
      world.use(blogWriting).publish(post.id)
      return {
        text: 'I’m publishing it now.',
        events: [createResourceChangedEvent('websites', post.id)],
      }
    })
  }),
]

/**
 * The states have to match the first item that toPostEntry puts into `is`.
 */
export const POSTS: Topic = {
  called: 'posts',
  pattern: /\b(?:blog|posts|articles?|(?:the|a|blog) post)\b/i,
  from: ['WordPress'],
  states: ['scheduled', 'published', 'failed'],
  panel: 'website_manager',
  example: 'Show my scheduled posts',
  entries(world) {
    const today = dateFromNow(0)
    const [past, coming] = [[], []] as [BlogPost[], BlogPost[]]
    // A post dated today counts as coming, also if a time follows the date, because the longer
    // text sorts after the plain date.
    for (const post of world.use(blogPosts).all())
      if (post.scheduled_date < today) past.push(post)
      else coming.push(post)
    // Coming posts start with the nearest, past posts with the most recent. If today is March 10,
    // posts of March 20, 12, 5 and 1 come out as 12, 20, 5, 1.
    return [...coming.toReversed(), ...past].map(toPostEntry)
  },
  acts,
  make({ world }, topic) {
    const [site] = world.use(blogSites).all()
    // The post has to be in the table first, because generateArticle finds it by its id.
    const post = world.use(blogPosts).add({
      topic,
      scheduled_date: dateFromNow(7),
      ...(site && { site_id: site.id }),
    })
    world.use(blogWriting).generateArticle(post.id)
    return {
      steps: ['Writing the article…'],
      text: `I’m writing “${topic}” for ${site?.site_name}. You’ll find it under Scheduled Posts in a moment. It’s planned for next week, but it won’t go online until you publish it.`,
      events: [createResourceChangedEvent('websites', post.id)],
    }
  },
}

const SITES: Topic = {
  called: 'websites',
  pattern: /\b(?:websites?|sites)\b/i,
  from: ['WordPress'],
  panel: 'website_manager',
  entries(world) {
    const posts = world.use(blogPosts)
    return world
      .use(blogSites)
      .all()
      .map(({ id, site_name, site_url, company_context }) => {
        // Posts in review aren’t part of scheduled_count, so they show up only under `needs`.
        const { scheduled_count, review_count } = countPostsByStatus(posts, id)
        return {
          id,
          title: site_name,
          is: ['WordPress'],
          about: [site_url],
          needs: review_count > 0 ? `Posts waiting for your review: ${review_count}.` : null,
          facts: { Address: site_url, Scheduled: `${scheduled_count} posts to come` },
          text: company_context,
        }
      })
  },
}

export const topics: readonly Topic[] = [POSTS, SITES]

/**
 * Reduces seven statuses to three states: published and failed remain, and all others, even
 * cancelled, count as scheduled. An error message takes precedence over the note about a review.
 * `next` is set only while the post has no text.
 */
export const toPostEntry = (post: BlogPost): Entry => ({
  id: post.id,
  title: getPostTitle(post),
  is: [
    post.status === 'published' ? 'published' : post.status === 'failed' ? 'failed' : 'scheduled',
    'WordPress',
  ],
  on: post.scheduled_date,
  changed: post.published_at,
  about: [post.topic],
  needs:
    post.error_message ??
    (post.status === 'review'
      ? `It’s waiting for your review. ${post.review_flags.join(' ')}`
      : null),
  text: getArticleText(post),
  next: post.generated_content ? null : getUnwrittenPostMessage(post),
})

/**
 * A post without an article is treated as empty HTML, so callers needn’t check for null.
 */
const getArticleText = ({ generated_content: html }: BlogPost) => htmlToText(html ?? '')
