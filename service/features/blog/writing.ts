import { ACCOUNT } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import teamAccess from '../publishing/access.ts'
import publishingPlans from '../publishing/plans.ts'
import blogPosts from './posts.ts'
import { getArticleUrl, createSampleArticleFields } from './sample.ts'
import blogSites from './sites.ts'

const TAKES_MS = 3000
/** How long the service keeps writing the sample post that is "generating" at startup. */
const SAMPLE_MS = 60_000
const WRITABLE_STATUSES = ['pending', 'failed']

/** Endpoints for single blog posts: planning, writing, reading, publishing and deleting them. */
export default function blogWriting(world: World) {
  const posts = world.use(blogPosts)
  const sites = world.use(blogSites)
  const requireEditableSite = (siteId: unknown) => {
    const site = sites.get(siteId)
    if (world.use(teamAccess).getPermission('wordpress_site', site.id) === 'work') return site
    throw refuse(403, 'Ask an administrator for Work access to make changes.')
  }
  const getPostOfEditableSite = (id: unknown) => {
    const post = posts.get(id)
    requireEditableSite(post.site_id)
    return post
  }
  /** Runs `work` after a delay. If it fails because the post was deleted, the error is ignored. */
  const runAfterDelay = (work: () => void) => void world.job(TAKES_MS, work)
  /** Waits until a post has been written or published. Throws if it was deleted in the meantime. */
  async function simulateProcessingDelay(postId: number) {
    await new Promise<void>(runAfterDelay)
    posts.get(postId)
  }
  for (const { id, status } of posts.all())
    if (status === 'generating') world.job(SAMPLE_MS, () => finishWritingPost(id))

  function startWritingPost(id: number) {
    posts.change(id, { status: 'generating', error_message: null })
    runAfterDelay(() => finishWritingPost(id))
  }

  function finishWritingPost(id: number) {
    const { topic, keywords } = posts.get(id)
    posts.change(id, {
      status: 'approved',
      ...createSampleArticleFields(
        topic,
        `What homeowners around the harbor ask us about “${topic}”, answered in five minutes.`,
        'Start by looking at the roof from the ground. You can spot most problems without a ladder.',
        `Then call a roofer to take a closer look.${keywords && ` This is about ${keywords}.`}`,
      ),
    })
  }

  /**
   * Publishes a post. `seenHash` identifies the version that the user has read. If the post has
   * changed since, the request is rejected.
   */
  function publishPost(id: number, seenHash?: unknown) {
    const { content_hash: hash, generated_content: text, status } = posts.get(id)
    if (!text) throw refuse(422, 'This post has not been written yet.')
    if (status === 'published') throw refuse(409, 'This post is already online.')
    if (seenHash && seenHash !== hash)
      throw refuse(422, 'The article has changed since you opened it. Review it again.')
    runAfterDelay(() => {
      const post = posts.get(id)
      world.use(publishingPlans).finishArticle(id, 'published')
      posts.change(id, {
        status: 'published',
        error_message: null,
        published_at: new Date().toISOString(),
        wp_post_url: getArticleUrl(post.generated_title ?? post.topic),
      })
    })
  }

  world.on('POST /admin/blog-manager/posts', ({ form }) => {
    const getFormFieldText = (name: string) => {
      const value = form.get(name)
      return typeof value === 'string' ? value : ''
    }
    const site = requireEditableSite(getFormFieldText('site_id'))
    if (!getFormFieldText('topic').trim()) throw refuse(422, 'Topic is required.')
    if (!/^\d{4}-\d\d-\d\d$/.test(getFormFieldText('scheduled_date')))
      throw refuse(422, 'Choose a scheduled date.')
    if (getFormFieldText('scheduled_date') < dateFromNow(-1))
      throw refuse(422, 'This date has passed. Choose a later one.')
    posts.add({
      site_id: site.id,
      scheduled_date: getFormFieldText('scheduled_date'),
      topic: getFormFieldText('topic'),
      keywords: getFormFieldText('keywords'),
      notes: getFormFieldText('notes'),
      word_count: Number(getFormFieldText('word_count')) || 500,
    })
  })
  world.on('POST /admin/blog-manager/posts/:id/generate', async ({ params }) => {
    const post = getPostOfEditableSite(params.id)
    if (post.generated_content || !WRITABLE_STATUSES.includes(post.status))
      throw refuse(409, 'This post is already being written.')
    startWritingPost(post.id)
    await simulateProcessingDelay(post.id)
  })
  world.on('POST /admin/blog-manager/posts/:id/publish', async ({ params, json }) => {
    const { id } = getPostOfEditableSite(params.id)
    publishPost(id, json()['content_hash'])
    await simulateProcessingDelay(id)
  })
  world.on('DELETE /admin/blog-manager/posts/:id', ({ params }) => {
    const { id, status } = getPostOfEditableSite(params.id)
    if (status === 'published') throw refuse(409, `This post is online at ${ACCOUNT.name}.`)
    posts.remove(id)
    world.use(publishingPlans).finishArticle(id, 'cancelled')
  })
  world.on('GET /admin/blog-manager/posts/:id/preview', ({ params }) => {
    const { review_flags, ...post } = posts.get(params.id)
    return { post: { ...post, site_name: sites.find(post.site_id)?.site_name }, review_flags }
  })
  return {
    generateArticle: startWritingPost,
    publish: publishPost,
    getChangeablePost: getPostOfEditableSite,
  }
}
