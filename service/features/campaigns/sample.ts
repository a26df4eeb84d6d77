/*
 * Holds the sample campaigns, alerts, texts and links, and computes a year of daily figures for
 * two channels. Dates are relative to today, so the samples don't age between starts. Those in
 * CAMPAIGNS are fixed when the module loads, while the daily figures take theirs when the function
 * is called. The name "Spring roof check" ties the parts together: other features search for the
 * campaign by it before they attach rows, alerts and texts.
 */
import { dateFromNow } from '../../company/dates.ts'
import type { Row } from './results.ts'
import type { Channel, LogEntry, StoredCampaign } from './campaigns.ts'

/**
 * Fields are optional because a sample gives only what matters for it. "Storm season" has nothing
 * but a name.
 */
interface Sample extends Partial<Omit<StoredCampaign, 'platforms'>> {
  /** The client that the campaign is for. */
  company?: string
  /**
   * The order matters for "Spring roof check": its first channel receives the Google figures and
   * its second the Meta ones.
   */
  platforms?: Partial<Channel>[]
  /**
   * `days` is an offset from today, so -9 means nine days ago.
   */
  log?: (Pick<LogEntry, 'entry_type' | 'content'> & { days: number; metrics_snapshot?: object })[]
}

/** The sample campaigns, newest first. */
export const CAMPAIGNS: Sample[] = [
  {
    name: 'Spring roof check',
    overall_status: 'active',
    objective: '20 estimate requests a month, at no more than $40 each',
    target_geo: 'Port Alder and Harrow Bay',
    target_audience: 'Homeowners with roofs more than 15 years old',
    notes: 'A free roof inspection, with photos.\nNo one should feel pressured into a new roof.',
    budget: 9000,
    start_date: dateFromNow(-364),
    end_date: dateFromNow(31),
    platforms: [
      {
        platform: 'google',
        status: 'active',
        budget: 6000,
        start_date: dateFromNow(-364),
        external_account_id: '4410927756',
        external_campaign_id: '20871164',
      },
      {
        platform: 'meta',
        status: 'active',
        budget: 3000,
        start_date: dateFromNow(-364),
        end_date: dateFromNow(31),
        tracking_method: 'UTM',
        external_account_id: 'act_77120943',
      },
    ],
    log: [
      { days: -2, entry_type: 'manual_note', content: 'Paused the ads with the old price.' },
      {
        days: -9,
        entry_type: 'ai_recommendation',
        content: 'Move $300 from Meta to search, where requests cost half as much.',
      },
      {
        days: -30,
        entry_type: 'budget_update',
        content: 'Raised the budget for the storm season.',
        metrics_snapshot: { from: 7500, to: 9000 },
      },
      { days: -364, entry_type: 'status_change', content: 'Ready → active' },
    ],
  },
  { name: 'Storm season' },
  {
    name: 'Ask for the summer menu',
    company: 'Milton Bakery',
    overall_status: 'ready',
    objective: 'Ten more tables on weekdays',
    target_geo: 'Port Alder',
    platforms: [
      {
        platform: 'radio',
        status: 'ready',
        budget: 800,
        start_date: dateFromNow(14),
        end_date: dateFromNow(28),
        vendor_name: 'Harbor FM',
        vendor_contact: 'Lou Farrow, lou@harborfm.example',
        placement_description: '30-sec morning drive spot',
        tracking_method: 'Promo code SUMMER',
      },
    ],
  },
  {
    name: 'Winter gutters',
    overall_status: 'completed',
    objective: 'Fill the quiet weeks of January',
    budget: 1200,
    start_date: dateFromNow(-330),
    end_date: dateFromNow(-300),
    is_archived: 1,
  },
]

/**
 * Creates the daily figures of two channels for a year. In total, they cost a third more than
 * planned.
 */
export const createSampleCampaignResultRows = (
  googleChannelId: number,
  metaChannelId: number,
): Omit<Row, 'id' | 'campaign_id'>[] =>
  Array.from({ length: 364 }, (_, day) => 364 - day).flatMap((ago) => {
    // `ago` runs from 364 down to 1, so the oldest day is created first and the last one is
    // yesterday. There are no figures for today.
    const date = dateFromNow(-ago)
    // Vary the figures from day to day.
    const wave = 1 + ((ago * 7) % 5) / 10
    // Both channels use the campaign's name as `dimension`. An imported report with that name, the
    // same source and one of these days is therefore compared with the sample row.
    const common = {
      date_from: date,
      date_to: date,
      frequency: null,
      dimension: 'Spring roof check',
    }
    // The factor runs from 1 to 1.4 in steps of 0.1. For yesterday, 7 % 5 = 2 makes it 1.2, so
    // there are 11 clicks (10.8 rounded) and Google costs 1944 / 100 = 19.44. Spend is rounded in
    // cents before the division to keep two decimals. Impressions and reach are multiples of the
    // clicks, with reach below impressions.
    const clicks = Math.round(9 * wave)
    return [
      {
        ...common,
        platform_id: googleChannelId,
        source: 'csv_google',
        spend: Math.round(1620 * wave) / 100,
        clicks,
        conversions: ago % 3 === 0 ? 1 : 0,
        impressions: clicks * 31,
        reach: null,
        import_filename: 'google-ads-daily.csv',
      },
      {
        ...common,
        platform_id: metaChannelId,
        source: 'csv_meta',
        spend: Math.round(870 * wave) / 100,
        clicks: clicks + 3,
        conversions: ago % 8 === 0 ? 1 : 0,
        impressions: clicks * 94,
        reach: clicks * 61,
        import_filename: 'meta-campaigns.csv',
      },
    ]
  })

/**
 * Pairs of severity and message. They are fixed texts and aren't calculated from the sample rows.
 */
export const ALERTS = [
  [
    'critical',
    'Spending is well ahead of plan. At this pace, the budget will run out before the campaign ends.',
  ],
  ['warning', 'Requests from Meta cost more than your $40 goal.'],
  ['warning', 'The Meta report is missing late results from the day before yesterday.'],
  ['info', 'More people are seeing your Google ads than a month ago.'],
] as const

/**
 * Listed in the order in which they should appear, since the code that stores them adds them from
 * last to first. The third value is the variant label, which becomes null if it is left out.
 */
export const ASSETS: [type: string, content: string, label?: string][] = [
  ['headline', 'Free roof check this spring', 'A'],
  ['headline', 'Is your roof ready for rain?', 'B'],
  ['headline', 'A roofer who sends photos'],
  [
    'ad_copy',
    'Winter is hard on roofs.\nWe’ll inspect yours for free, send you photos, and tell you what can wait.',
  ],
  ['keyword', 'roof inspection near me'],
  ['keyword', 'free roof check'],
]

/**
 * The UTM values are stored as separate fields, and the destination address itself contains no
 * query.
 */
export const LINKS = [
  {
    label: 'Google Search — Headline A',
    destination_url: 'https://brightwater.example/roof-check',
    utm_source: 'google',
    utm_medium: 'cpc',
    utm_content: 'headline-a',
  },
]
