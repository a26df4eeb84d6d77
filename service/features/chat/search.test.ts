/*
 * Sends one search for each type of match through a world and checks the first result, as further
 * conversations may match too. The rows depend on the wording of the sample conversations.
 */
import { expect, test } from 'vitest'
import { createWorld } from '../../world/world.ts'
import threadSearch from './search.ts'

test.each([
  ['site log', 'Site log', 'exact_title', []],
  ['drip edge', 'Harbor Street: order list', 'exact_phrase', []],
  ['$18420', 'Open quotes this week', 'numeric_equivalent', []],
  ['moss ladder', 'Winter maintenance newsletter', 'full_terms', []],
  ['moss zebra', 'Winter maintenance newsletter', 'partial', ['zebra']],
])(
  'searching conversations for "%s" finds %s',
  async (query, title, search_match_type, search_missing_terms) => {
    const world = createWorld([threadSearch])
    const url = `http://local/api/threads/search?q=${encodeURIComponent(query)}`
    const [best] = (await (await world.answer(new Request(url))).json()) as object[]
    // Other fields of the result are ignored, but arrays must match in full, so `[]` means no
    // missing terms.
    expect(best).toMatchObject({ title, search_match_type, search_missing_terms })
  },
)
