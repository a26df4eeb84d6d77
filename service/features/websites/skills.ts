import { openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { dateFromNow, dateAndTime } from '../../company/dates.ts'
import blogPosts from '../blog/posts.ts'
import blogSites from '../blog/sites.ts'
import hostedContent from './hostedContent.ts'

const skills: Skill[] = [
  {
    example: 'What is planned on our website?',
    hears:
      /^what(?:’s|'s| is) (?:planned|coming|next) (?:on|for) (?:our|my|the) (?:website|site|blog)s?$/i,
    answer(turn) {
      const { world } = turn
      const today = dateFromNow(0)
      const sites = world.use(blogSites)
      const articles = world
        .use(blogPosts)
        .all()
        .filter(({ status, scheduled_date: day }) => status !== 'cancelled' && day >= today)
        .toReversed()
        .slice(0, 3)
        .map(({ generated_title, topic, scheduled_date, site_id }) => {
          const site = sites.find(site_id)?.site_name ?? 'your website'
          return `- ${scheduled_date.slice(0, 10)}: “${generated_title ?? topic}” on ${site}`
        })
      const events = world
        .use(hostedContent)
        .all()
        .filter(({ starts_at }) => (starts_at ?? '') >= today)
        .map(({ title, starts_at }) => `- ${dateAndTime(starts_at ?? '')}: ${title}`)
      return {
        steps: ['Looking at your websites…'],
        text: `This comes next:\n\n${[...articles, ...events].join('\n')}`,
        events: [openPanel(turn, 'website_manager')],
      }
    },
  },
]
export default skills
