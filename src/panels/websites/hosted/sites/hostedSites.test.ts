import { expect, test } from 'vitest'
import { isActiveRequest, normalizeSiteUrl, type HostedSiteRequest } from './hostedSites.ts'

test.each([
  [' brightwater.example ', 'https://brightwater.example'],
  ['a-b.example/roofs?x=1', 'https://a-b.example/roofs?x=1'],
  ['HTTP://brightwater.example', 'HTTP://brightwater.example'],
  ['ftp://brightwater.example', 'ftp://brightwater.example'],
  ['none yet', 'none yet'],
  ['', ''],
])('in a request for a hosted website, the address %j is sent as %j', (input, sent) => {
  expect(normalizeSiteUrl(input)).toBe(sent)
})

test.each([
  [{ status: 'Pending', is_active: null }, true],
  [{ status: 'done', is_active: null }, false],
  [{ status: 'done', is_active: true }, true],
  [{ status: 'new', is_active: false }, false],
])('a request for a hosted website with %j counts as active: %s', (facts, isActive) => {
  expect(isActiveRequest(facts as HostedSiteRequest)).toBe(isActive)
})
