import { formatDay } from '../../../src/lib/time.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import type { World } from '../../world/world.ts'
import blogPosts, { type BlogPost } from './posts.ts'
import blogWriting from './writing.ts'

const titleOf = ({ generated_title: title, topic }: BlogPost) => title ?? topic

/** What is still to come, the next first. */
const planned = (world: World) =>
  world
    .use(blogPosts)
    .all()
    .filter(({ status }) => !['published', 'cancelled'].includes(status))
    .toReversed()

const inMonth = (world: World, month: string) =>
  planned(world).filter(({ scheduled_date: date }) =>
    new Date(`${date.slice(0, 10)}T12:00`)
      .toLocaleString('en-US', { month: 'long' })
      .toLowerCase()
      .startsWith(month.toLowerCase()),
  )

const skills: Skill[] = [
  {
    example: 'Show my scheduled posts',
    hears: /^(?:show|list)(?: me)?(?: (?:my|the|our))? (?:scheduled |planned )?(?:blog )?posts$/i,
    answer(turn) {
      const posts = planned(turn.world).slice(0, 8)
      const lines = posts.map((post) => `- ${formatDay(post.scheduled_date)}: ${titleOf(post)}`)
      return {
        steps: ['Looking at your blog…'],
        text:
          posts.length > 0 ? `This comes next:\n\n${lines.join('\n')}` : 'Nothing is planned yet.',
        events: [openPanel(turn, 'website_manager')],
      }
    },
  },
  {
    hears: /^(?:generate|write) the ([a-z]{3,9}) (?:blog )?post(?: now)?$/i,
    answer({ world }, month = '') {
      const post = inMonth(world, month).find(({ status }) => status === 'pending')
      if (!post) return { text: `No post of ${month} waits to be written.` }
      void world.use(blogWriting).generate(post.id)
      return {
        steps: ['Writing the article…'],
        text: `I’m writing “${post.topic}” now. Read it in a moment under Scheduled Posts; it goes online only when you publish it.`,
        events: [changed('websites', post.id)],
      }
    },
  },
]
export default skills
