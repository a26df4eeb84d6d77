import { readCsv } from '../../world/csv.ts'
import { refuse } from '../../world/world.ts'

/** The headings of each platform's report, as they come in English. */
const FORMATS = [
  {
    format: 'Google Ads',
    source: 'csv_google',
    platform: 'google',
    day: ['day'],
    spend: ['cost'],
    clicks: ['clicks'],
    conversions: ['conversions'],
    impressions: ['impr.', 'impressions'],
    name: ['campaign'],
  },
  {
    format: 'Meta Ads',
    source: 'csv_meta',
    platform: 'meta',
    day: ['day', 'reporting starts'],
    spend: ['amount spent', 'amount spent (usd)'],
    clicks: ['link clicks'],
    conversions: ['leads', 'purchases'],
    impressions: ['impressions'],
    name: ['campaign name'],
  },
  {
    format: 'LinkedIn',
    source: 'csv_linkedin',
    platform: 'linkedin',
    day: ['start date', 'date', 'start date (in utc)'],
    spend: ['total spent'],
    clicks: ['clicks'],
    conversions: ['conversions'],
    impressions: ['impressions'],
    name: ['campaign name', 'ad set name'],
  },
] as const

/** The rows of a daily report, and those that can't be used. */
export function readReport(text: string) {
  const lines = readCsv(text)
  const headings = Object.keys(lines[0] ?? {})
  const format = FORMATS.find(({ day, spend }) =>
    [day, spend].every((names) => names.some((name) => headings.includes(name))),
  )
  if (!format)
    throw refuse(422, {
      error: 'This is no daily report of Google Ads, Meta Ads or LinkedIn.',
      rejected: lines.length,
    })
  const cell = (line: Record<string, string>, names: readonly string[]) =>
    names.map((name) => line[name]).find(Boolean) ?? ''
  const figure = (value: string) => (value === '' ? null : Number(value.replaceAll(/[$,]/g, '')))

  const all = lines.map((line, place) => ({
    // Below the headings.
    line: place + 2,
    date_from: dayIn(cell(line, format.day)),
    date_to: dayIn(cell(line, format.day)),
    dimension: cell(line, format.name),
    spend: figure(cell(line, format.spend)),
    clicks: figure(cell(line, format.clicks)),
    conversions: figure(cell(line, format.conversions)),
    impressions: figure(cell(line, format.impressions)),
  }))
  const faultOf = (row: (typeof all)[number]) => {
    if (!row.date_from) return 'This is no date.'
    if ([row.spend, row.clicks, row.conversions, row.impressions].some(Number.isNaN))
      return 'A figure is no number.'
    if (!Number.isInteger(row.conversions ?? 0)) return 'Conversions are whole numbers here.'
    return null
  }
  return {
    format: format.format,
    source: format.source,
    platform: format.platform,
    read: all.filter((row) => !faultOf(row)),
    rejected: all.flatMap((row) => {
      const reason = faultOf(row)
      return reason ? [{ row: row.line, date: row.date_from, reason }] : []
    }),
  }
}

/** "2026-12-22" or "12/22/2026" */
function dayIn(text: string): string {
  const [, month = '', day = '', year = ''] = /^(\d\d?)\/(\d\d?)\/(\d{4})$/.exec(text) ?? []
  const date = year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text
  return /^\d{4}-\d\d-\d\d$/.test(date) && !Number.isNaN(Date.parse(date)) ? date : ''
}
