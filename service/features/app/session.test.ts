/*
 * Checks that what users see and may do follows from who is signed in. The tests send requests to
 * a world without a network server, switch the user in between, and look at both the answers and
 * the session. Until a test signs in someone else, the requests are Maya's. Several tests
 * therefore collect her records first, then switch to Tom, then try to change them.
 */
import { beforeEach, expect, test } from 'vitest'
import { PEOPLE } from '../../company/company.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import models from '../chat/models.ts'
import workbench from '../chat/workbench.ts'
import projectNotes from '../projects/notes.ts'
import documentReviews from '../review/library.ts'
import routines from '../routines/routines.ts'
import profile from '../settings/profile.ts'
import supplies from '../shopping/supplies.ts'
import people, { getFinanceRights } from '../users/people.ts'
import users from '../users/users.ts'
import session, { applySignInToSession } from './session.ts'

/**
 * The empty places skip three people, so `noor` is the sixth entry.
 */
const [maya, tom, , , , noor] = PEOPLE
let world: World
/**
 * Passes only the id, so the person's stored name, role and preferences apply.
 */
const signInAs = (id: number) => applySignInToSession(world.use(session), { user: { id } })
/**
 * The row type is a cast, not a check: each test names just the fields it reads.
 */
const fetchList = async <Row>(path: string, name: string) =>
  (await sendRequest(world, `GET ${path}`)).body[name] as Row[]

// A fresh world for each test, because the sign-in and the changed records live in it. The session
// and the people aren't listed, and the tests reach them through `world.use`.
beforeEach(() => {
  world = createWorld([
    ...[conversations, documentReviews, models, projectNotes, profile],
    ...[routines, supplies, users, workbench],
  ])
})

test('a new conversation belongs to the signed-in user and is hidden from others', async () => {
  signInAs(tom.id)
  // The thread is added directly, without a request, and still gets Tom as its owner because he is
  // signed in.
  const { id } = world.use(conversations).threads.add({ title: 'Ladders' })
  const fetchThreads = () =>
    fetchList<{ id: number; is_owner: boolean }>('/api/chat/threads', 'threads')
  expect((await fetchThreads()).find((it) => it.id === id)).toMatchObject({
    user_id: tom.id,
    is_owner: true,
  })
  signInAs(maya.id)
  expect((await fetchThreads()).some((it) => it.id === id)).toBe(false)
  const group = { action: 'create', thread_id: id, title: 'Ladders' }
  // Leaving the thread out of the list isn't enough: someone who knows its id must also be refused
  // when reading it, reviewing it or using it in a group.
  for (const [route, body] of [
    [`GET /api/chat/history?thread_id=${id}`],
    [`GET /api/document-review-library/chat-candidates/${id}`],
    ['POST /api/workbench', group],
  ] as const)
    expect(await sendRequest(world, route, body)).toMatchObject({ status: 403 })
  // The counterpart: a thread shared with Maya does appear in her list, but sharing doesn't let
  // her delete it.
  const crew = world.use(conversations).getSampleThread('Crew schedule for next week').id
  expect((await fetchThreads()).find((it) => it.id === crew)).toMatchObject({
    share_kind: 'direct',
  })
  expect((await sendRequest(world, `PUT /api/chat/threads/${crew}/delete`)).status).toBe(403)
})

test('users can’t change the private records of others', async () => {
  interface Own {
    id: number
    visibility?: string
  }
  // Read before Tom signs in, since these are Maya's personal records and their ids are needed
  // below.
  const lists = await fetchList<Own>('/api/supplies/categories', 'personal_lists')
  const [routine] = (await fetchList<Own>('/api/routines', 'subagents')).filter(
    ({ visibility }) => visibility === 'personal',
  )
  const writes = [
    `PATCH /api/supplies/categories/${lists[0]?.id}`,
    `DELETE /api/supplies/categories/${lists[0]?.id}`,
    `POST /api/routines/${routine?.id}/delete`,
  ]
  signInAs(tom.id)
  // The expected status is 404, not 403, so the answer doesn't reveal that the record exists.
  for (const write of writes)
    expect(await sendRequest(world, write, { name: 'Tom’s' })).toMatchObject({ status: 404 })
  signInAs(maya.id)
  // Compares the whole lists, in case a write was refused in the answer but still carried out.
  expect(await fetchList('/api/supplies/categories', 'personal_lists')).toEqual(lists)
})

test('a project shows the current name of its customer’s company', async () => {
  interface Job {
    id: number
    company_id: number
    company_name: string
  }
  const fetchProjects = () => fetchList<Job>('/api/projects', 'projects')
  const [first] = await fetchProjects()
  const renamed = { company_name: 'Whitfield & Daughters' }
  // Renames the company only. The project must show the new name without being changed itself.
  await sendRequest(world, `POST /api/companies/${first?.company_id}/profile-json`, renamed)
  expect((await fetchProjects()).find(({ id }) => id === first?.id)).toMatchObject(renamed)
})

test('only the author can edit a project note', async () => {
  interface Note {
    id: number
    title: string
    created_by_name: string
    can_edit: boolean
  }
  const [project] = await fetchList<{ id: number }>('/api/projects', 'projects')
  const path = `/api/projects/${project?.id}/notes`
  // Filters and maps in one pass: a note that can't be edited gives an empty array, which
  // `flatMap` drops.
  const fetchEditableNoteAuthors = async () =>
    (await fetchList<Note>(path, 'notes')).flatMap((it) => (it.can_edit ? it.created_by_name : []))
  expect(await fetchEditableNoteAuthors()).toEqual([maya.name])
  // Picked while Maya is signed in, because Tom's list has no editable note to take an id from.
  const [first] = (await fetchList<Note>(path, 'notes')).filter((it) => it.can_edit)
  signInAs(tom.id)
  expect(await fetchEditableNoteAuthors()).toEqual([])
  const text = { title: 'Gate', note: 'Locked' }
  // `can_edit` only informs the app, so the request itself must be refused too.
  expect((await sendRequest(world, `PUT ${path}/${first?.id}`, text)).status).toBe(403)
})

test('changes to a user’s profile apply everywhere, and are kept for the next sign-in', async () => {
  // A function, because the session's user is built anew at each read and a stored object would go
  // stale.
  const getUser = () => world.use(session).user
  // All of these requests are sent as Maya, and the last two change Tom's record while he isn't
  // signed in.
  await sendRequest(world, 'POST /api/profile', { preferred_name: 'May' })
  await sendRequest(world, 'POST /api/user/preference', { field: 'preferred_model', value: 'deep' })
  const correct = { name: 'Maya Lindqvist-Berg', email: 'maya@brightwater.example' }
  await sendRequest(world, `POST /admin/users/${maya.id}/edit`, correct)
  await sendRequest(world, 'POST /admin/users/update-role', { user_id: tom.id, role: 'admin' })
  const preferences = { routines: false }
  await sendRequest(world, `PUT /api/tool-menu/users/${tom.id}`, { preferences })

  // Tom gets the role that was set for him, while his model stays "balanced": Maya's choice of
  // "deep" must not carry over.
  signInAs(tom.id)
  expect(world.use(session)).toMatchObject({
    role: 'admin',
    user: { preferred_model: 'balanced' },
  })
  expect(world.use(session)).not.toHaveProperty('toolMenu.effective.routines')
  expect((await sendRequest(world, 'GET /admin/users')).status).toBe(200)
  signInAs(maya.id)
  expect(getUser()).toMatchObject({
    name: correct.name,
    preferred_name: 'May',
    preferred_model: 'deep',
  })
  // The flag describes the viewer, Maya, although the page is about Tom.
  const { body } = await sendRequest(world, `GET /admin/users/${tom.id}/edit`)
  expect(body['permissions']).toMatchObject({ viewer_is_account_owner: true })
})

test('a permission granted by the owner takes effect only if the user’s role allows it', async () => {
  const canManageMemory = () => world.use(session).canAccessMemory
  expect(canManageMemory()).toBe(true)
  signInAs(noor.id)
  expect(canManageMemory()).toBe(false)
  const { logins } = world.use(people)
  // Changes Noor's record directly. The session shows it at once, without a new sign-in.
  logins.change(noor.id, { memory_manager_access: 1 })
  expect(canManageMemory()).toBe(true)
  expect(getFinanceRights(logins.get(tom.id)).can_view).toBe(true)
  // Only the role changes here, and that alone takes Tom's right to view finances away.
  await sendRequest(world, 'POST /admin/users/update-role', { user_id: tom.id, role: 'client' })
  expect(getFinanceRights(logins.get(tom.id)).can_view).toBe(false)
})

test('users can’t give themselves permissions in their own profile', async () => {
  signInAs(tom.id)
  // Mixes a field users may edit with two they may not. The title is saved, so the request isn't
  // refused as a whole, yet the role stays "staff".
  await sendRequest(world, 'POST /api/profile', {
    role: 'admin',
    is_account_owner: true,
    title: 'Chief',
  })
  expect((await sendRequest(world, 'GET /api/profile')).body['profile']).toMatchObject({
    title: 'Chief',
  })
  expect(world.use(session).role).toBe('staff')
})
