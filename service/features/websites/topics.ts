/*
 * Gives the assistant two topics about the company's websites, pages and events, each with a
 * pattern that recognizes a request and an `entries` function that turns stored rows into one
 * common shape. Page entries combine two stores, hosted content and WordPress pages, while events
 * come from WordPress alone. Only pages can be created here, and a new one goes into hosted
 * content, so it is among the entries read later.
 */
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import type { Topic } from '../../assistant/topics.ts'
import { htmlToText } from '../../company/plainText.ts'
import blogSites from '../blog/sites.ts'
import siteEvents from './events.ts'
import hostedContent, { renderContentHtml } from './hostedContent.ts'
import sitePages from './pages.ts'

export const topics: readonly Topic[] = [
  {
    called: 'pages',
    pattern:
      /\b(?:(?:web|landing |home)pages?|pages? (?:on|of) (?:our|my|the) (?:web)?site|our pages)\b/i,
    from: ['WordPress'],
    states: ['published', 'draft'],
    panel: 'website_manager',
    // WordPress says 'publish' where `states` lists 'published', so that status is translated;
    // other values pass through. The extra 'WordPress' label sets these pages apart from hosted
    // ones, which carry only their status.
    entries(world) {
      const sites = world.use(blogSites)
      return [
        ...world
          .use(hostedContent)
          .all()
          .filter(({ kind }) => kind === 'pages')
          .map((page) => ({
            id: page.id,
            title: page.title,
            is: [page.status],
            changed: page.updated_at,
            text: htmlToText(renderContentHtml(page)),
          })),
        ...world
          .use(sitePages)
          .all()
          .map(({ id, title, status, modified, site_id, builder }) => ({
            id,
            title,
            is: [status === 'publish' ? 'published' : status, 'WordPress'],
            changed: modified,
            facts: { Website: sites.find(site_id)?.site_name, 'Made with': builder },
          })),
      ]
    },
    make(turn, title) {
      const { id } = turn.world.use(hostedContent).add({
        kind: 'pages',
        title,
        status: 'draft',
      })
      return {
        steps: ['Writing the page…'],
        text: `“${title}” is a draft on your website. Visitors will see it once you publish it.`,
        events: [
          createOpenPanelEvent(turn, 'website_manager'),
          createResourceChangedEvent('websites', id),
        ],
      }
    },
  },
  {
    called: 'events on your websites',
    pattern: /\bevents? (?:on|for) (?:our|my|the) (?:web)?sites?\b/i,
    from: ['WordPress'],
    panel: 'website_manager',
    // Reverses the stored order in a new array, so the list it was given keeps its order.
    entries: (world) =>
      world
        .use(siteEvents)
        .events.all()
        .toReversed()
        .map(({ id, title, start, venue, description }) => ({
          id,
          title,
          is: ['WordPress'],
          on: start,
          facts: { Place: venue },
          text: description,
        })),
  },
]
