import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import blogPosts from './posts.ts'
import blogWriting from './writing.ts'

test('deleting an article while it is being written causes no error', async () => {
  const world = createWorld([blogWriting])
  const { generateArticle: generate } = world.use(blogWriting)
  const [post] = world.use(blogPosts).all()
  const { id } = world.use(blogPosts).add({ topic: 'Ridge vents', site_id: post?.site_id ?? 0 })
  generate(id)
  expect((await sendRequest(world, `DELETE /admin/blog-manager/posts/${id}`)).status).toBe(200)
  world.jobs.finishAll()
  expect(world.faults).toEqual([])

  const { id: next } = world.use(blogPosts).add({ topic: 'Moss', site_id: post?.site_id ?? 0 })
  const response = sendRequest(world, `POST /admin/blog-manager/posts/${next}/generate`)
  await expect.poll(() => world.use(blogPosts).get(next).status).toBe('generating')
  world.jobs.finishAll()
  expect((await response).status).toBe(200)
  expect(world.use(blogPosts).get(next)).toMatchObject({ status: 'approved' })
})
