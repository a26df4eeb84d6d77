/*
 * Turns the shopping list into topics that the assistant can answer questions about and change.
 * Supply items come from the world's `supplies`, are sorted by status and mapped to entries.
 * `SUPPLIES` holds the shared settings, and the exported topics copy it with narrower sets of
 * entries. Commands such as "as ordered" go through one function that changes the item and builds
 * the reply from the changed row.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { parseAmount } from '../../company/numbers.ts'
import type { World } from '../../world/world.ts'
import supplies, { type SupplyItem } from './supplies.ts'

/**
 * The order here is also the sort order of the entries. A status that isn't listed gets index -1
 * and comes before "needed".
 */
const STATES = ['needed', 'ordered', 'received', 'cancelled', 'urgent']

const SUPPLIES: Topic = {
  called: 'things to buy',
  pattern:
    /\b(?:shopping|supply|buying) list\b|\bsuppl(?:y|ies)\b|\bto buy\b|\bpurchas(?:es|ing)\b|\bas (?:ordered|received)\b/i,
  states: STATES,
  panel: 'purchasing',
  example: 'What is on my shopping list?',
  entries: (world) =>
    world
      .use(supplies)
      .getVisibleItems()
      .toSorted((a, b) => STATES.indexOf(a.status) - STATES.indexOf(b.status))
      .map(toSupplyEntry),
  acts: [
    {
      pattern: /\bas ordered\b|^order\b/i,
      answer(turn, { id }, { sentence }) {
        // The match has to end in a digit, so "for $1,250." gives "1,250" without the full stop.
        // If no price is mentioned, `actual_cost` is left out of the change.
        const cost = /\$ ?([\d,.]*\d)/.exec(sentence)?.[1]
        return changeSupplyAndBuildAnswer(turn, id, {
          status: 'ordered',
          ...(cost && { actual_cost: parseAmount(cost) }),
        })
      },
    },
    {
      pattern: /\b(?:arrived|as received|came in)\b/i,
      answer: (turn, { id }) => changeSupplyAndBuildAnswer(turn, id, { status: 'received' }),
    },
  ],
}

const getEntriesFieldForStatuses = (...states: SupplyItem['status'][]) => ({
  // Compares only the first element of `is`, so `toSupplyEntry` must keep the status ahead of the
  // priority.
  entries: (world: World) =>
    SUPPLIES.entries(world).filter(({ is: [at] = [] }) => states.some((it) => it === at)),
})

/**
 * The overrides must follow `...SUPPLIES`, or its unfiltered `entries` would replace them. The
 * second topic leaves out received and cancelled items.
 */
export const topics: readonly Topic[] = [
  {
    ...SUPPLIES,
    ...getEntriesFieldForStatuses('ordered'),
    called: 'items on order',
    pattern: /\bon (?:its|their) way\b|\b(?:has|have)\b.*\barrived\b|\barrived$/i,
    example: 'What is still on its way?',
  },
  { ...SUPPLIES, ...getEntriesFieldForStatuses('needed', 'approved', 'ordered') },
]

function changeSupplyAndBuildAnswer(turn: Turn, id: Entry['id'], input: Partial<SupplyItem>) {
  const { title, status, actual_cost: cost } = turn.world.use(supplies).change(id, input)
  return {
    text: `“${title}” is marked as ${status}${cost ? ` for ${formatMoney(cost)}` : ''}.`,
    events: [
      createOpenPanelEvent(turn, 'purchasing'),
      createResourceChangedEvent('supplies', Number(id)),
    ],
  }
}

/**
 * Next steps that the assistant suggests for an item of the shopping list, by the status of the
 * item.
 */
const NEXT_STEPS: Partial<Record<string, string>> = {
  needed: 'Say “mark it as ordered for $40” once you’ve ordered it.',
  ordered: 'Say “it has arrived” when you get it.',
}

function toSupplyEntry(item: SupplyItem): Entry {
  // An actual cost of 0 still wins over the estimate, because `??` only skips null and undefined.
  const cost = item.actual_cost ?? item.estimated_cost
  return {
    id: item.id,
    title: item.title,
    is: [item.status, item.priority],
    on: item.expected_delivery,
    about: [item.vendor_preference, item.tracking_number, item.plan_name],
    money: cost === null ? null : { amount: cost },
    facts: {
      Amount: [item.quantity, item.unit].filter(Boolean).join(' '),
      Cost: cost === null ? null : formatMoney(cost),
      For: item.project_tag,
      From: item.vendor_preference,
    },
    text: [item.description, item.notes].filter(Boolean).join(' '),
    next: NEXT_STEPS[item.status] ?? null,
  }
}
