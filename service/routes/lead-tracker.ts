import { CUSTOMERS, JOBS, PEOPLE } from '../company.ts'
import { dateFromNow, daysFromNow } from '../dates.ts'
import type { World } from '../world.ts'
import contacts from './contacts.ts'
import session from './session.ts'

export interface Lead {
  id: number
  revision: number
  title: string
  company: string
  contact_name: string
  email: string
  phone: string
  requirement: string
  budget: number | null
  currency: string
  stage: 'new' | 'contacted' | 'qualified' | 'quoted' | 'won' | 'lost'
  deal_value: number | null
  expected_close: string | null
  closed_at: string | null
  lost_reason: string
  notes: string
  next_action: string
  follow_up_at: string | null
  assigned_user_id: number | null
  source: string
  contact_id: number | null
  archived_at: string | null
  deleted_at: string | null
  updated_at: string
  /** The records of outside services that it came from or is kept in. */
  sources: LeadSource[]
  activity: { created_at: string; action: string; details: string }[]
}

export interface LeadSource {
  provider: string
  connection_key: string
  resource_type: string
  remote_id: string
  remote_status?: string
  label: string
  available: boolean
  verified_at: string | null
  crm_owner?: { state: string; name?: string; role?: string }
  source_site?: string
  fields: Record<string, unknown>
}

/** What somebody, or the whole company, wants to sell in a month. */
export interface SalesTarget {
  id: number
  revision: number
  /** Null for the company's own. */
  user_id: number | null
  /** "2026-12" */
  month: string
  currency: string
  amount: number
}

/** Whom the company hopes to work for, and what it has sold. */
export default function leadTracker(world: World) {
  const facts = world.use(session)
  const people = world.use(contacts)
  const contactOf = (email: string) =>
    people.all().find((contact) => contact.email === email)?.id ?? null
  const leads = world.table<Lead>({
    item: 'lead',
    revision: true,
    blank: BLANK,
    sample: SAMPLE.map((lead) => ({ ...lead, contact_id: contactOf(lead.email ?? '') })),
  })
  const targets = world.table<SalesTarget>({
    item: 'target',
    revision: true,
    blank: { user_id: null, currency: 'USD' },
    sample: [-2, -1, 0].flatMap((months) => [
      { month: monthFromNow(months), amount: 15_000 },
      { month: monthFromNow(months), amount: 9000, user_id: maya.id },
    ]),
  })

  world.on('GET /api/lead-tracker/summary', ({ query }) => {
    const me = facts.user?.id ?? null
    const team = facts.role !== 'client'
    const ofCompany = team && query.get('scope') === 'company'
    const currency = query.get('currency') || 'USD'
    const year = query.get('year') || monthFromNow(0).slice(0, 4)

    const counted = leads
      .all()
      .filter((lead) => !lead.deleted_at && (ofCompany || lead.assigned_user_id === me))
    const sales = counted.filter((lead) => lead.currency === currency)
    const open = counted.filter((lead) => isOpen(lead) && !lead.archived_at)
    const inPeriod = (stage: Lead['stage'], period: string) =>
      sales.filter((lead) => lead.stage === stage && lead.closed_at?.startsWith(period))
    const won = inPeriod('won', year)
    const lost = inPeriod('lost', year)
    const valued = won.filter(hasValue)

    return {
      months: Array.from({ length: 12 }, (_, index) => {
        const month = `${year}-${String(index + 1).padStart(2, '0')}`
        const target = targets
          .all()
          .find(
            (it) =>
              it.month === month &&
              it.currency === currency &&
              it.user_id === (ofCompany ? null : me),
          )
        const wins = inPeriod('won', month)
        return {
          month,
          actual: valueOf(wins),
          target: target?.amount ?? null,
          target_revision: target?.revision ?? 0,
          won: wins.length,
          lost: inPeriod('lost', month).length,
          missing_value: wins.length - wins.filter(hasValue).length,
        }
      }),
      currencies: [...new Set(['USD', currency, ...counted.map((lead) => lead.currency)])],
      can_set_target: !ofCompany || facts.role !== 'staff',
      won_value: valueOf(won),
      pipeline_value: valueOf(open.filter((lead) => lead.currency === currency)),
      win_rate: won.length ? Math.round((100 * won.length) / (won.length + lost.length)) : null,
      average_deal: valued.length ? valueOf(won) / valued.length : null,
      open_missing_value: open.filter((lead) => !hasValue(lead)).length,
      won_missing_value: won.length - valued.length,
      closed_missing_date: sales.filter((lead) => !isOpen(lead) && !lead.closed_at).length,
      other_currency_count: counted.length - sales.length,
      team,
      open: open.length,
      needs_attention: open.filter(isDue).length,
      recent: open
        .toSorted((a, b) => b.updated_at.localeCompare(a.updated_at))
        .slice(0, 5)
        .map((lead) => ({
          ...lead,
          assigned_to_name: PEOPLE.find(({ id }) => id === lead.assigned_user_id)?.name ?? null,
        })),
    }
  })
  return { leads, targets }
}

const isOpen = ({ stage }: Lead) => stage !== 'won' && stage !== 'lost'
const hasValue = ({ deal_value }: Lead) => deal_value !== null
const isDue = ({ follow_up_at }: Lead) =>
  follow_up_at !== null && Date.parse(follow_up_at) <= Date.now()
const valueOf = (leads: Lead[]) => leads.reduce((sum, { deal_value }) => sum + (deal_value ?? 0), 0)

/** "2026-12" for 0, the month before for -1. */
function monthFromNow(months: number): string {
  const now = new Date()
  const first = new Date(now.getFullYear(), now.getMonth() + months, 1)
  return `${first.getFullYear()}-${String(first.getMonth() + 1).padStart(2, '0')}`
}

const [maya, tom] = PEOPLE
const [, , dunmore, hale] = CUSTOMERS
const OAK_LANE = 'Oak Lane repair'

const BLANK = (): Partial<Lead> => ({
  title: '',
  company: '',
  contact_name: '',
  email: '',
  phone: '',
  requirement: '',
  budget: null,
  currency: 'USD',
  stage: 'new',
  deal_value: null,
  expected_close: null,
  closed_at: null,
  lost_reason: '',
  notes: '',
  next_action: '',
  follow_up_at: null,
  assigned_user_id: maya.id,
  source: 'manual',
  contact_id: null,
  archived_at: null,
  deleted_at: null,
  updated_at: new Date().toISOString(),
  sources: [],
  activity: [],
})

const leadOf = ({ company, name, email, phone }: (typeof CUSTOMERS)[number]): Partial<Lead> => ({
  company: company ?? '',
  contact_name: name,
  email,
  phone,
})

const SAMPLE: Partial<Lead>[] = [
  ...JOBS.map(({ name, customer, quote }): Partial<Lead> => ({
    ...leadOf(customer),
    title: name,
    deal_value: quote.amount,
    assigned_user_id: name === OAK_LANE ? tom.id : maya.id,
    updated_at: daysFromNow(quote.sentIn),
    ...(quote.status === 'accepted'
      ? { stage: 'won', closed_at: dateFromNow(quote.endsIn) }
      : {
          stage: 'quoted',
          expected_close: dateFromNow(quote.endsIn),
          next_action: 'Call about the quote',
        }),
  })),
  {
    ...leadOf(dunmore),
    title: 'Parish hall gutters',
    requirement: 'New gutters before the spring fair.',
    source: 'service_request',
    next_action: 'Call back about a visit',
    follow_up_at: daysFromNow(-1, '10:00'),
    updated_at: daysFromNow(-1, '08:15'),
  },
  {
    ...leadOf(hale),
    title: 'Garage roof',
    stage: 'won',
    deal_value: 3150,
    closed_at: dateFromNow(-20),
    updated_at: daysFromNow(-20),
  },
]
