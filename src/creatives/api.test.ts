import { afterEach, describe, expect, test, vi } from 'vitest'
import { creativesApi, canSucceedAsNewRequest, loadAllPages, type CreativesRequest } from './api.ts'

afterEach(() => vi.unstubAllGlobals())

function mockFetch(status: number, body: object) {
  const fetch = vi.fn(async (_address: string, _init: RequestInit) =>
    Response.json(body, { status }),
  )
  vi.stubGlobal('fetch', fetch)
  return fetch
}

describe('creativesApi', () => {
  test('creativesApi adds the editor version only to writes to the workspace', async () => {
    const fetch = mockFetch(200, {})
    await creativesApi('workspace', { kind: 'brand', editor_version: 3 })
    await creativesApi('designs', { editor_version: 3 })
    await creativesApi('workspace')
    const sentRequests = fetch.mock.calls.map(([address, { method, body }]) => [
      address,
      method,
      body,
    ])
    expect(sentRequests).toEqual([
      ['/api/creatives/workspace', 'POST', '{"kind":"brand","editor_version":7}'],
      ['/api/creatives/designs', 'POST', '{"editor_version":3}'],
      ['/api/creatives/workspace', 'GET', undefined],
    ])
  })

  test('canSucceedAsNewRequest returns true only if the service marks the error as retryable', async () => {
    mockFetch(503, { message: 'Busy.', retryable: true })
    const busyError = await creativesApi('media', {}).catch((failure: unknown) => failure)
    expect(canSucceedAsNewRequest(busyError)).toBe(true)
    mockFetch(503, { retryable: 'true' })
    const unavailableError = await creativesApi('media', {}).catch((failure: unknown) => failure)
    expect(canSucceedAsNewRequest(unavailableError)).toBe(false)
    expect(unavailableError).toHaveProperty('message', 'Creatives request failed (503).')
  })
})

describe('loadAllPages', () => {
  const paths: string[] = []
  const mockPages = (...answers: object[]): CreativesRequest => {
    paths.length = 0
    return async <Answer>(path: string) => {
      paths.push(path)
      return answers[paths.length - 1] as Answer
    }
  }

  test('loadAllPages joins the records of all pages and keeps the other fields of the first response', async () => {
    const request = mockPages(
      {
        designs: [{ id: 1, title: 'a' }, { id: 2 }],
        total: 3,
        pagination: { has_more: true, next_page: 2 },
      },
      { designs: [{ id: '1', title: 'b' }, { id: 3 }], total: 9, pagination: { has_more: false } },
    )
    expect(await loadAllPages(request, 'designs?archived=1', 'designs')).toMatchObject({
      designs: [{ id: 1, title: 'b' }, { id: 2 }, { id: 3 }],
      total: 3,
    })
    expect(paths).toEqual([
      'designs?archived=1&page=1&per_page=200',
      'designs?archived=1&page=2&per_page=200',
    ])
  })

  const unfinished = 'The library could not finish loading. Refresh to try again.'
  test.each([
    ['no list', {}, 'The library could not be read. Your current list is kept.'],
    [
      'the same page',
      { items: [{ id: 1 }], pagination: { has_more: true, next_page: 1 } },
      unfinished,
    ],
    [
      'a page as text',
      { items: [{ id: 1 }], pagination: { has_more: true, next_page: '2' } },
      unfinished,
    ],
    ['an empty page', { items: [], pagination: { has_more: true, next_page: 2 } }, unfinished],
  ])('loadAllPages rejects a response with %s', async (_what, first, message) => {
    await expect(loadAllPages(mockPages(first), 'workspace', 'items')).rejects.toThrow(message)
  })
})
