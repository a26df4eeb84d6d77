/*
 * Runs the guided setup over its endpoints and talks to the assistant, each time in a newly
 * created world, then compares the suggestions or the stored profile. The first two tests share
 * one helper that starts a run, finishes its job and reads the result back.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'
import guidedSetup from './guidedSetup.ts'

/**
 * For pasted lines, the keys decide which labels can become suggestions.
 */
const FORM = { bio: '', hobbies: '', personal_preferences: '', title: '' }

async function getSuggestions(start: object) {
  const world = createWorld([guidedSetup])
  await sendRequest(world, 'POST /api/guided-setup', { target: 'profile', context: FORM, ...start })
  // The result is filled in by a delayed job. Without this step, the next request would still see
  // an empty list of items.
  world.jobs.finishAll()
  const { body } = await sendRequest(world, 'GET /api/guided-setup/current?target=profile')
  const { items } = (body['run'] as { result: { items: { basis: string; values: object }[] } })
    .result
  // Drops the fixed sample proposal that a finished profile run ends with.
  return items.filter(({ basis }) => basis === 'found').map(({ values }) => values)
}

test('answers in the guided setup are suggested for the matching profile fields', async () => {
  const text = [
    'Your background, education and work: Roofer since 2009.\n\nBefore that: a sailor.',
    'Hobbies, interests and goals: Sailing',
    'How you prefer Quorvin to help: Short answers',
    'People and important dates you want remembered (optional): Neighbor: Nora Quill; Nora’s birthday is April 12, 1985; Erik likes cardamom buns',
  ].join('\n\n')
  // The blank line inside the first answer stays, because only one before a known heading
  // separates answers.
  expect(await getSuggestions({ source: 'questions', text })).toEqual([
    { bio: 'Roofer since 2009.\n\nBefore that: a sailor.' },
    { hobbies: 'Sailing' },
    { personal_preferences: 'Short answers' },
    { kind: 'relationship', subject: 'Nora Quill', relationship: 'neighbor' },
    {
      ...{ kind: 'date', subject: 'Nora', date_type: 'birthday' },
      ...{ the_date: '1985-04-12', recurs_annually: '1' },
    },
    { kind: 'preference', value: 'Erik likes cardamom buns' },
  ])
})

test('text that is pasted into the guided setup only fills fields that the form has', async () => {
  // "Job title" becomes job_title and then title. For shoe_size, the form has no field.
  const text = 'Job title: Master roofer\nShoe size: 44'
  expect(await getSuggestions({ source: 'paste', text })).toEqual([{ title: 'Master roofer' }])
})

test('the assistant stops asking questions about the profile when the user wants to stop', () => {
  const world = createWorld([])
  const { logins } = world.use(people)
  const { id } = world.use(session).user
  // Clears both values, so that the expected ones must come from this conversation.
  logins.change(id, { languages: '', years_experience: null })
  askAssistant(world, 'Help me complete my profile')
  askAssistant(world, 'English')
  askAssistant(world, 'about 12 years')
  askAssistant(world, 'stop')
  expect(logins.get(id)).toMatchObject({ languages: 'English', years_experience: 12 })
  expect(logins.get(id)['bio']).not.toBe('stop')
})
