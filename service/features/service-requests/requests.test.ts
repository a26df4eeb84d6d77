/*
 * Checks that confirming an appointment twice leaves one calendar event, at the newer time. It
 * sends both confirmations through the endpoint and reads the calendar after each.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import calendar from '../calendar/calendar.ts'
import serviceRequests from './requests.ts'

test('confirming an appointment again with another date moves its calendar event', async () => {
  const world = createWorld([serviceRequests])
  const subject = 'Look at the skylight'
  const { id } = world.use(serviceRequests).add({ subject, request_type: 'appointment' })
  const { events } = world.use(calendar)
  for (const confirmed_date of ['2099-03-03', '2099-03-05']) {
    const when = { confirmed_date, confirmed_time: '15:00' }
    await sendRequest(world, `POST /api/service-requests/${id}/confirm`, when)
    const planned = events.all().filter(({ summary }) => summary === subject)
    // The array must match in length too, so a second event with this subject fails the test.
    expect(planned).toMatchObject([{ start: new Date(`${confirmed_date}T15:00`).toISOString() }])
  }
})
