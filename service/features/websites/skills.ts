/*
 * Defines what the assistant answers to three kinds of messages about the company's website. One
 * lists upcoming articles and events, one asks for details and then saves a draft page, and one
 * suggests wording. Each skill pairs a pattern with an answer function, and text captured by the
 * pattern is passed on to that function.
 */
import { formatDate } from '../../../src/lib/time.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { askForDetails, createDraftAnswer } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import { dateFromNow, formatDateAndTime } from '../../company/dates.ts'
import { escapeXml } from '../../company/xml.ts'
import blogPosts from '../blog/posts.ts'
import blogSites from '../blog/sites.ts'
import hostedContent from './hostedContent.ts'

const skills: Skill[] = [
  {
    example: 'What’s scheduled on our website?',
    pattern:
      /^what(?:’s|'s| is) (?:planned|scheduled|coming|next) (?:on|for) (?:our|my|the) (?:website|site|blog)s?$/i,
    answer(turn) {
      const { world } = turn
      // An ISO date without a time. Compared as text, it sorts before any time on the same day, so
      // an event that began this morning is still listed.
      const today = dateFromNow(0)
      const sites = world.use(blogSites)
      // Reverses the order of the table before taking three, so which articles are shown depends
      // on how that table is sorted.
      const articles = world
        .use(blogPosts)
        .all()
        .filter(({ status, scheduled_date: day }) => status !== 'cancelled' && day >= today)
        .toReversed()
        .slice(0, 3)
        .map(({ generated_title, topic, scheduled_date, site_id }) => {
          const site = sites.find(site_id)?.site_name ?? 'your website'
          return `- ${formatDate(scheduled_date)}: “${generated_title ?? topic}” on ${site}`
        })
      // Content without a start, such as pages and articles, falls back to an empty string, which
      // sorts before today and is dropped.
      const events = world
        .use(hostedContent)
        .all()
        .filter(({ starts_at }) => (starts_at ?? '') >= today)
        .map(({ title, starts_at }) => `- ${formatDateAndTime(starts_at ?? '')}: ${title}`)
      return {
        steps: ['Looking at your websites…'],
        text: `Coming up next:\n\n${[...articles, ...events].join('\n')}`,
        events: [createOpenPanelEvent(turn, 'website_manager')],
      }
    },
  },
  {
    pattern:
      /^(?:put|add|update) (?:our |my |the )?(?:new )?(.+?) (?:on|to) (?:our|my|the) website$/i,
    // Takes two turns: this one asks the question, and the callback runs with the user's reply.
    // “Put our new warranty page on our website” gives the subject “warranty page”.
    answer: (_turn, subject = '') =>
      askForDetails([`what should it say about ${subject}`], ({ world, ...turn }, words) => {
        const title = capitalize(subject)
        // The reply is plain text that becomes part of a page, so characters such as "<" have to
        // be escaped.
        const content_html = `<p>${escapeXml(words)}</p>`
        const { id } = world
          .use(hostedContent)
          .add({ kind: 'pages', title, content_html, status: 'draft' })
        return {
          steps: ['Writing the page…'],
          text: `The page “${title}” is a draft on your website. Review it there, then publish it.`,
          events: [
            createOpenPanelEvent({ world, ...turn }, 'website_manager'),
            createResourceChangedEvent('websites', id),
          ],
        }
      }),
  },
  {
    pattern: /^how can our (?:homepage|website) win the trust\b/i,
    // The parts in square brackets are left for the user to fill in.
    answer: () =>
      createDraftAnswer(
        'People trust what they can verify. You could add these to your home page:',
        `“You’ll work with the same two people from the first visit to the last nail.”\n\n“Licensed in Port Alder, insured up to 40 feet.” [Link to your license]\n\n“[What a customer on your street said], with a photo of the finished roof.”`,
      ),
  },
]
export default skills
