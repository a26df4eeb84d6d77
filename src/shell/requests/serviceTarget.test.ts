/*
 * Checks by a table of addresses which requests of the web app go to the service and at what URL,
 * where null stands for requests that aren't redirected.
 */
import { expect, test } from 'vitest'
import { serviceOrigin as service } from '../settings.ts'
import { getServiceUrlForRequest } from './serviceTarget.ts'

/**
 * Relative addresses resolve against this URL, so `chat/upload/draft` becomes
 * `/chat/upload/draft`, which starts with a service path.
 */
const page = 'https://localhost/?thread=1'

test.each([
  ['/api/files/7/preview?size=2', `${service}/api/files/7/preview?size=2`],
  ['/v2/anything', `${service}/v2/anything`],
  // A URL parser would take these for another host.
  ['/\\elsewhere.example/api', `${service}/\\elsewhere.example/api`],
  ['/\t/elsewhere.example/api', `${service}/\t/elsewhere.example/api`],
  [`${service}/anything?a=1#part`, `${service}/anything?a=1`],
  [`${service}//elsewhere.example`, `${service}//elsewhere.example`],
  ['https://localhost/api/tasks', `${service}/api/tasks`],
  ['chat/upload/draft', `${service}/chat/upload/draft`],
  ['https://localhost/assets/panel.js', null],
  ['./quorvin-icon.png', null],
  ['https://localhost/apiary/', null],
  ['//elsewhere.example/api/', null],
  ['\\\\elsewhere.example/api/', null],
  ['https://elsewhere.example/api/tasks', null],
  [`${service}.elsewhere.example/api/`, null],
  ['blob:https://localhost/api/1', null],
  ['data:text/plain,/api/', null],
])('a request to %s is sent to %s', (address, target) => {
  expect(getServiceUrlForRequest(address, page)).toBe(target)
  // Equal text doesn't show which host a URL parser sees, so the target is parsed as well.
  if (target) expect(new URL(target).origin).toBe(service)
})
