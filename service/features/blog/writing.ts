import { ACCOUNT } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import teamAccess from '../publishing/access.ts'
import publishingPlans from '../publishing/plans.ts'
import blogPosts from './posts.ts'
import { addressOf, write } from './sample.ts'
import blogSites from './sites.ts'

const TAKES_MS = 3000
/** One of the sample posts is being written when the service starts, and takes this long. */
const SAMPLE_MS = 60_000
const WRITABLE = ['pending', 'failed']

/** Actions on single posts: planning, writing, reading, publishing and deleting. */
export default function blogWriting(world: World) {
  const posts = world.use(blogPosts)
  const sites = world.use(blogSites)
  const requireWorkAccess = (siteId: unknown) => {
    const site = sites.get(siteId)
    if (world.use(teamAccess).permission('wordpress_site', site.id) === 'work') return site
    throw refuse(403, 'Ask an administrator for Work access to make changes.')
  }
  const changeable = (id: unknown) => {
    const post = posts.get(id)
    requireWorkAccess(post.site_id)
    return post
  }
  /** Runs the work after a delay. Nothing happens if the post was deleted by then. */
  const begin = (work: () => void) => void world.job(TAKES_MS, work)
  /** Waits for the delay. Throws if the post no longer exists. */
  async function end(id: number) {
    await new Promise<void>(begin)
    posts.get(id)
  }
  for (const { id, status } of posts.all())
    if (status === 'generating') world.job(SAMPLE_MS, () => finish(id))

  function generate(id: number) {
    posts.change(id, { status: 'generating', error_message: null })
    begin(() => finish(id))
  }

  function finish(id: number) {
    const { topic, keywords } = posts.get(id)
    posts.change(id, {
      status: 'approved',
      ...write(
        topic,
        `What homeowners around the harbor ask us about “${topic}”, answered in five minutes.`,
        'Look at the roof from the ground first: most of what matters can be seen without a ladder.',
        `Then call somebody who climbs up for you.${keywords && ` This is about ${keywords}.`}`,
      ),
    })
  }

  /** Publishes a post if it is still the version that the user has read. */
  function publish(id: number, seen?: unknown) {
    const { content_hash: hash, generated_content: text, status } = posts.get(id)
    if (!text) throw refuse(422, 'This post has not been written yet.')
    if (status === 'published') throw refuse(409, 'This post is already online.')
    if (seen && seen !== hash)
      throw refuse(422, 'The article has changed since you opened it. Read it again.')
    begin(() => {
      const post = posts.get(id)
      world.use(publishingPlans).settleArticle(id, 'published')
      posts.change(id, {
        status: 'published',
        error_message: null,
        published_at: new Date().toISOString(),
        wp_post_url: addressOf(post.generated_title ?? post.topic),
      })
    })
  }

  world.on('POST /admin/blog-manager/posts', ({ form }) => {
    const say = (name: string) => {
      const value = form.get(name)
      return typeof value === 'string' ? value : ''
    }
    const site = requireWorkAccess(say('site_id'))
    if (!say('topic').trim()) throw refuse(422, 'Topic is required.')
    if (!/^\d{4}-\d\d-\d\d$/.test(say('scheduled_date')))
      throw refuse(422, 'Choose a scheduled date.')
    if (say('scheduled_date') < dateFromNow(-1))
      throw refuse(422, 'This day has passed. Choose a later one.')
    posts.add({
      site_id: site.id,
      scheduled_date: say('scheduled_date'),
      topic: say('topic'),
      keywords: say('keywords'),
      notes: say('notes'),
      word_count: Number(say('word_count')) || 500,
    })
  })
  world.on('POST /admin/blog-manager/posts/:id/generate', async ({ params }) => {
    const post = changeable(params.id)
    if (post.generated_content || !WRITABLE.includes(post.status))
      throw refuse(409, 'This post is already being written.')
    generate(post.id)
    await end(post.id)
  })
  world.on('POST /admin/blog-manager/posts/:id/publish', async ({ params, json }) => {
    const { id } = changeable(params.id)
    publish(id, json()['content_hash'])
    await end(id)
  })
  world.on('DELETE /admin/blog-manager/posts/:id', ({ params }) => {
    const { id, status } = changeable(params.id)
    if (status === 'published') throw refuse(409, `This post is online at ${ACCOUNT.name}.`)
    posts.remove(id)
    world.use(publishingPlans).settleArticle(id, 'cancelled')
  })
  world.on('GET /admin/blog-manager/posts/:id/preview', ({ params }) => {
    const { review_flags, ...post } = posts.get(params.id)
    return { post: { ...post, site_name: sites.find(post.site_id)?.site_name }, review_flags }
  })
  return { generate, publish, changeable }
}
