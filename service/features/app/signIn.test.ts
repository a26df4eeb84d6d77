/*
 * Checks where old addresses lead: a number in the path is passed on, "create" has none and gets
 * 1, and null means no redirect, so the page itself must link to the app.
 */
import { expect, test } from 'vitest'
import { createWorld } from '../../world/world.ts'
import signIn from './signIn.ts'

test.each([
  ['/admin/subagents/7/edit', '/?editRoutine=7'],
  ['/admin/companies/12/products', '/?editCompany=12'],
  ['/admin/projects/create', '/?openProjectManager=1'],
  ['/site/3/admin/', null],
  ['/site/3/admin/templates.php', null],
  ['/news/shingle-prices', null],
])('the old URL %s opens its panel, or a page with a link to the app', async (address, opens) => {
  const answer = await createWorld([signIn]).answer(new Request(`http://local${address}`))
  expect(answer.headers.get('location')).toBe(opens)
  if (!opens) expect(await answer.text()).toContain('href="/v2/chat"')
})
