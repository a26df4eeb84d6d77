import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import chatImport from './chatImport.ts'
import memories from './memories.ts'

test('a conversation from another assistant is imported only once, including its answer, and is also saved as a memory on request', async () => {
  const world = createWorld([chatImport])
  const { threads, getMessages } = world.use(conversations)
  const form = new FormData()
  form.set('file', new File(['{}'], 'claude-export.json'))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const upload = { method: 'POST', body: form, headers }
  await world.answer(new Request('http://local/api/chat/import/preview', upload))
  const importConversation = async (index: number, extract_memories: boolean) => {
    const order = { selected: [index], extract_memories }
    return (await sendRequest(world, 'POST /api/chat/import', order)).body['message']
  }
  expect(await importConversation(0, true)).toMatch(/^1 conversation is /)
  expect(await importConversation(0, true)).toMatch(/^0 conversations /)
  await importConversation(1, false)
  const imported = threads.all().filter(({ source }) => source === 'claude')
  expect(imported).toHaveLength(2)
  for (const { id } of imported)
    expect(getMessages(id).map(({ role }) => role)).toEqual(['user', 'assistant'])
  const savedMemories = world.use(memories).all()
  const [van] = imported.filter(({ title }) => title === 'Names for the new van')
  expect(savedMemories.filter(({ tags }) => tags === 'import')).toMatchObject([
    { thread_id: van?.id, audience: 'private' },
  ])
})
