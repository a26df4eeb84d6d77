import { afterEach, expect, test, vi } from 'vitest'
import { loadAvailableTargets } from './designCopies.ts'

afterEach(() => vi.unstubAllGlobals())

const lists = {
  project: [{ id: 12, name: 'Harbor Street' }],
  newsletter: [{ id: 'a1f', name: 'Customers' }],
}

test.each([[{ destinations: lists }], [lists]])(
  'loadDestinations accepts the response %j',
  async (answer) => {
    vi.stubGlobal('fetch', async () => Response.json(answer))
    expect(await loadAvailableTargets(new AbortController().signal)).toEqual({
      project: [{ id: '12', name: 'Harbor Street' }],
      newsletter: [{ id: 'a1f', name: 'Customers' }],
    })
  },
)
