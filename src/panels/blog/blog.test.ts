/*
 * Checks the rules for publishing a post, the display of its date and the default permissions of a
 * site.
 */
import { expect, test } from 'vitest'
import { canPublishBlogPost, formatPostDate, readPost, readSite } from './blog.ts'

// The last row shows that `can_publish` outranks the other rules: the post is cancelled and has no
// text, yet can be published.
test.each<[object, boolean]>([
  [{ status: 'review', generated_content: '<p>Roofs</p>' }, true],
  [{ status: 'generating', generated_content: '<p>Roofs</p>' }, false],
  [{ status: 'approved', generated_content: '' }, false],
  [{ status: 'approved', generated_content: '<p>Roofs</p>', can_publish: false }, false],
  [{ status: 'cancelled', can_publish: true }, true],
])('a blog post with the data %j can be published: %s', (facts, can) => {
  expect(canPublishBlogPost(readPost({ id: 1, ...facts })!)).toBe(can)
})

// Text that isn't a date is shown as it is, and only empty text becomes "-".
test.each([
  ['2026-03-05 14:30:00', 'Mar 5, 2026'],
  ['2026-03-05', 'Mar 5, 2026'],
  ['soon', 'soon'],
  ['', '-'],
])('the date “%s” of a blog post is displayed as %s', (date, shown) => {
  expect(formatPostDate(date)).toBe(shown)
})

// A missing field is undefined, which isn't false, so it counts as permitted.
test('users have every permission for a blog site unless the service explicitly denies it', () => {
  expect(readSite({ id: 1 })).toMatchObject({ can_work: true, can_manage_connection: true })
  expect(readSite({ id: 1, can_work: false })?.can_work).toBe(false)
})
