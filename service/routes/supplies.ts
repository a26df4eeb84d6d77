/*
 * Keeps the things to buy in one table with defaults and samples, and adds no behaviour beyond
 * what `world.table` gives. Items refer to people, suppliers, jobs and plans by name and not by
 * id, so whoever gathers the items of one of these has to compare names.
 */
import { JOBS, PEOPLE, SUPPLIERS } from '../company.ts'
import { dateFromNow } from '../dates.ts'
import type { Table, World } from '../world.ts'

export interface SupplyItem {
  id: number
  title: string
  quantity: number
  unit: string | null
  status: 'needed' | 'approved' | 'ordered' | 'received' | 'cancelled'
  priority: 'urgent' | 'high' | 'medium' | 'low'
  /** The name of its list. */
  category: string
  scope: 'team' | 'personal'
  requester_name: string
  vendor_preference: string | null
  estimated_cost: number | null
  actual_cost: number | null
  project_tag: string | null
  /**
   * The plans compare this with their own names to count their supplies; null belongs to no plan.
   */
  plan_name: string | null
  expected_delivery: string | null
}

/** What has to be bought. Plans add to it what they need. */
export default function supplies(world: World): Table<SupplyItem> {
  return world.table<SupplyItem>({ item: 'item', blank: BLANK, sample: SAMPLE })
}

/**
 * These three lines pick by position and have to stand above the constants below, which read the
 * names while the module loads.
 */
const [maya, tom, priya] = PEOPLE
const [alder, northyard] = SUPPLIERS
const [harborStreet, bakery] = JOBS

const BLANK: Partial<SupplyItem> = {
  quantity: 1,
  unit: null,
  status: 'needed',
  priority: 'medium',
  category: 'General',
  scope: 'team',
  requester_name: maya.name,
  vendor_preference: null,
  estimated_cost: null,
  actual_cost: null,
  project_tag: null,
  plan_name: null,
  expected_delivery: null,
}

/**
 * Fields left out come from `BLANK`: the coffee is one item without a unit, still needed, in the
 * list 'General'.
 */
const SAMPLE: Partial<SupplyItem>[] = [
  {
    title: 'Chimney flashing, made to measure',
    quantity: 12,
    unit: 'pieces',
    priority: 'urgent',
    vendor_preference: alder.company,
    estimated_cost: 150,
    project_tag: harborStreet.name,
  },
  {
    title: 'Drip edge',
    quantity: 140,
    unit: 'ft',
    priority: 'high',
    estimated_cost: 266,
    project_tag: harborStreet.name,
  },
  {
    title: 'Gutter hangers',
    quantity: 60,
    status: 'ordered',
    requester_name: tom.name,
    vendor_preference: northyard.company,
    estimated_cost: 96,
    project_tag: bakery.name,
    expected_delivery: dateFromNow(2),
  },
  { title: 'Coffee for the van', priority: 'low', scope: 'personal', requester_name: priya.name },
]
