import { expect, test } from 'vitest'
import { ask } from '../../world/ask.ts'
import { createWorld, type World } from '../../world/world.ts'
import contactExchange from './exchange.ts'

/** Chooses a file, and saves all that is new in it. */
async function bringIn(world: World, lines: string[]) {
  const body = new FormData()
  const list = ['First name,Last name,Email,Phone', ...lines].join('\n')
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
  return { states: rows.map(({ status }) => status), saved }
}

test('what is no email address is said before anybody is saved', async () => {
  const world = createWorld([contactExchange])
  const { saved } = await bringIn(world, ['Ada,Quill,n/a,', 'Bo,Reed,bo@reed.example,'])
  expect(saved).toMatchObject({ status: 200, body: { results: { 1: { status: 'saved' } } } })
})

test('a file that is chosen again brings nobody in twice', async () => {
  const world = createWorld([contactExchange])
  const people = ['Ada,Quill,,555-0101', 'Bo,Reed,bo@reed.example,', 'Bo,Reed,,555-0102']
  expect((await bringIn(world, people)).states).toEqual(['new', 'new', 'new'])
  expect((await bringIn(world, people)).states).toEqual(Array(3).fill('duplicate'))
})
