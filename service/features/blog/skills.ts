import { formatDate } from '../../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../../src/lib/timeZones.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { performRequestedAction, describeEntry } from '../../assistant/answerAboutEntries.ts'
import { capitalize, findQuotedTexts } from '../../assistant/words.ts'
import { dateFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import { TOPICS } from '../publishing/plans.ts'
import blogPosts from './posts.ts'
import blogSites from './sites.ts'
import { toPostEntry, POSTS, getPostTitle } from './topics.ts'

/** Returns the blog posts that aren't published yet. The one that is scheduled next comes first. */
const getPlannedPosts = (world: World) =>
  world
    .use(blogPosts)
    .all()
    .filter(({ status }) => !['published', 'cancelled'].includes(status))
    .toReversed()

const getMonthName = (date: string) =>
  new Date(`${date.slice(0, 10)}T12:00`).toLocaleString('en-US', { month: 'long' }).toLowerCase()

const MONTH_PATTERN =
  'january|february|march|april|may|june|july|august|september|october|november|december'
const COUNTS = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten']

const skills: Skill[] = [
  {
    example: 'Show my scheduled posts',
    pattern: /^(?:show|list)(?: me)?(?: (?:my|the|our))? (?:scheduled |planned )?(?:blog )?posts$/i,
    answer(turn) {
      const posts = getPlannedPosts(turn.world).slice(0, 8)
      const lines = posts.map(
        (post) => `- ${formatDate(post.scheduled_date)}: ${getPostTitle(post)}`,
      )
      return {
        steps: ['Looking at your blog…'],
        text:
          posts.length > 0 ? `Coming up next:\n\n${lines.join('\n')}` : 'Nothing is planned yet.',
        events: [createOpenPanelEvent(turn, 'website_manager')],
      }
    },
  },
  {
    example: 'Generate the February post now',
    pattern: new RegExp(
      `^(?:show(?: me)?|read|change|approve|generate|write|publish) the (${MONTH_PATTERN}) (?:blog )?post\\b`,
      'i',
    ),
    answer(turn, month = '') {
      const request = parseUserRequest(turn.text)
      const posts = getPlannedPosts(turn.world).filter(
        ({ scheduled_date }) => getMonthName(scheduled_date) === month.toLowerCase(),
      )
      // If several posts are planned for a month, "write the March post" refers to one without
      // text. Any other request, such as publishing, refers to one that is already written.
      const isWriting = /^(?:generate|write)\b/i.test(request.sentence)
      const post = posts.find((it) => Boolean(it.generated_content) !== isWriting) ?? posts[0]
      if (!post) return { text: `No post is planned for ${month}.` }
      const entry = toPostEntry(post)
      return (
        performRequestedAction(turn, POSTS, entry, request) ?? describeEntry(turn, POSTS, entry)
      )
    },
  },
  {
    example: 'Plan 6 months of blog posts about roof care',
    pattern: /^plan (\w+) (months of )?(?:blog )?posts(?: (?:around|about|for) (.+))?$/i,
    answer: scheduleBlogPostsAndReply,
  },
  {
    // Users shouldn't type passwords in a conversation, so open the panel.
    pattern: /\bconnect my wordpress site\b/i,
    answer: (turn) => ({
      text: 'I’ve opened Website Manager. Choose “Add WordPress Site,” then enter the address, your username, and an application password. Never enter a password in this conversation.',
      events: [createOpenPanelEvent(turn, 'website_manager')],
    }),
  },
]
export default skills

/** Returns a topic for a post. Each index gives a different angle on the subject. */
function createPostTopic(subjects: readonly string[], index: number): string {
  const subject = subjects[index % subjects.length]
  if (!subject) return TOPICS[index % TOPICS.length] ?? ''
  return capitalize(TOPIC_ANGLES[index % TOPIC_ANGLES.length]?.replace('…', subject) ?? subject)
}

const TOPIC_ANGLES = [
  '…: what to look for',
  'Five common questions about …',
  '…: what it costs, and what it saves',
  'What our crew has learned about …',
  '…: the mistakes we see most',
  '…: when to call a professional',
]

/** Plans several posts: one a month if `monthsPhrase` is set, otherwise one a week. */
function scheduleBlogPostsAndReply(
  turn: Turn,
  countText = '',
  monthsPhrase = '',
  subjectOrMonth = '',
) {
  const count = Math.min(12, Number(countText) || COUNTS.indexOf(countText.toLowerCase()) + 1)
  const [site] = turn.world.use(blogSites).all()
  if (!count || !site) return null
  const posts = turn.world.use(blogPosts)
  // If the request names a month, as in "four posts for February", the posts are scheduled from its
  // first day.
  const month = parseDateRange(`in ${subjectOrMonth}`)
  const begin = month && month.from > dateFromNow(0) ? month.from : dateFromNow(7)
  const step = monthsPhrase ? 30 : 7
  const quoted = findQuotedTexts(subjectOrMonth)
  // Phrases such as "for February" contain a time, but no subject for the posts.
  const isTime = new RegExp(`^(?:next month|${MONTH_PATTERN})?$`, 'i').test(subjectOrMonth)
  const subjects = quoted.length > 0 ? quoted : isTime ? [] : [subjectOrMonth]
  const newPosts = Array.from({ length: count }, (_, index) =>
    posts.add({
      site_id: site.id,
      topic: createPostTopic(subjects, index),
      keywords: subjects.join(', ') || subjectOrMonth,
      scheduled_date: addDaysToIsoDate(begin, index * step),
    }),
  )
  const lines = newPosts.map(({ topic, scheduled_date: day }) => `- ${formatDate(day)}: ${topic}`)
  return {
    steps: ['Looking for topics…'],
    text: `I’ve planned these posts for ${site.site_name}:\n\n${lines.join('\n')}\n\nEach one will be written before its date, and you can review it first. Say “change the … post to …” to change a topic.`,
    events: [
      createOpenPanelEvent(turn, 'website_manager'),
      createResourceChangedEvent('websites', site.id),
    ],
  }
}
