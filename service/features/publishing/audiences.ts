/*
 * Holds the lists of newsletter recipients in a table, which starts with two samples. Their counts
 * are fixed numbers; nothing here calculates them from people.
 */
import type { Table, World } from '../../world/world.ts'

/** A list of people who get newsletters. */
export interface Audience {
  id: number
  name: string
  member_count: number
  unsubscribe_count: number
  campaign_count: number
}

export default function audiences(world: World): Table<Audience> {
  return world.table<Audience>({
    item: 'audience',
    sample: [
      { name: 'Customers', member_count: 214, unsubscribe_count: 6, campaign_count: 9 },
      { name: 'Neighbors', member_count: 1380, unsubscribe_count: 41, campaign_count: 4 },
    ],
  })
}
