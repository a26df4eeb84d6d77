import { expect, test } from 'vitest'
import { ask } from '../../world/ask.ts'
import { createWorld } from '../../world/world.ts'
import contactExchange from './exchange.ts'

test('what is no email address is said before anybody is saved', async () => {
  const world = createWorld([contactExchange])
  const list = 'First name,Last name,Email\nAda,Quill,n/a\nBo,Reed,bo@reed.example'
  const body = new FormData()
  body.set('file', new File([list], 'people.csv', { type: 'text/csv' }))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const path = 'http://local/api/contact-exchange/import-preview'
  const answer = await world.answer(new Request(path, { method: 'POST', headers, body }))
  const { token, rows } = (await answer.json()) as {
    token: string
    rows: { index: number; status: string }[]
  }
  const indices = rows.filter(({ status }) => status === 'new').map(({ index }) => index)
  const saved = await ask(world, 'POST /api/contact-exchange/import-save', { token, indices })
  expect(saved).toMatchObject({ status: 200, body: { results: { 1: { status: 'saved' } } } })
})
