/*
 * Checks that both preview endpoints, for sharing an answer and for turning it into a project
 * note, depend on who is signed in. The same requests are sent before and after the user changes,
 * so only the session can explain the different result.
 */
import { expect, test } from 'vitest'
import { PEOPLE } from '../../company/company.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session, { applySignInToSession } from '../app/session.ts'
import projectNotes from '../projects/notes.ts'
import projects from '../projects/projects.ts'
import conversations from './conversations.ts'
import sharing from './sharing.ts'

test('only users who can read an answer can share it', async () => {
  const world = createWorld([sharing, projectNotes])
  const { threads, addMessage } = world.use(conversations)
  const { id } = threads.add({ title: 'Private' })
  addMessage(id, { role: 'user', message: 'Why does Tom leave?' })
  const answer = addMessage(id, { role: 'assistant', message: 'He moves to Oslo.' })
  // A function, because the requests must be sent again after the sign-in changes.
  const previews = async () => {
    const body = {
      assistant_message_id: answer.id,
      project_id: world.use(projects).all()[0]?.id,
    }
    const paths = ['POST /api/shared-responses/preview', 'POST /api/project-notes/preview']
    const answers = await Promise.all(paths.map((path) => sendRequest(world, path, body)))
    return answers.map(({ status }) => status)
  }
  expect(await previews()).toEqual([200, 200])
  // The second person isn't a reader of the conversation, so both endpoints answer 404.
  applySignInToSession(world.use(session), { user: { id: PEOPLE[1].id } })
  expect(await previews()).toEqual([404, 404])
})
