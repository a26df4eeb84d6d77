import { expect, test } from 'vitest'
import { chatAdmissionError } from './admissionError.ts'

const started = 'This request already started. Reopen the conversation to recover its response.'

test.each([
  [409, { reason: 'attachment_not_found', message: started }, 'AttachmentAdmissionError'],
  [422, { reason: 'attachment_processing_pending' }, 'ServerResponseError'],
  [409, { reason: 'constructor' }, 'ServerResponseError'],
  [409, { message: started }, 'FollowupAdmissionError'],
  [404, { message: started }, 'ServerResponseError'],
  [409, { message: `${started} ` }, 'ServerResponseError'],
  [504, { message: started }, 'RequestTimeoutError'],
  [500, null, 'ServerResponseError'],
])('a response with status %d and body %j is a %s', (status, body, name) => {
  expect(chatAdmissionError(status, body).name).toBe(name)
})
