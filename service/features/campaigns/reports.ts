import { parseWrittenDate } from '../../company/dates.ts'
import { parseAmount } from '../../company/numbers.ts'
import { parseCsvTableBelowTitle } from '../../world/csv.ts'
import { refuse } from '../../world/world.ts'

/** For each ad platform, the column headings in its English reports. */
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

/**
 * Parses a report with the daily figures of an ad platform. `read` contains the valid rows, and
 * `rejected` the others, with the reasons.
 */
export function parseAdReport(text: string) {
  const { above, rows: lines } = parseCsvTableBelowTitle(text, findReportFormat)
  const format = findReportFormat(Object.keys(lines[0] ?? {}))
  if (!format)
    throw refuse(422, {
      error: 'This isn’t a daily report from Google Ads, Meta Ads, or LinkedIn.',
      rejected: lines.length,
    })
  const getFirstFilledCell = (reportRow: Record<string, string>, columnNames: readonly string[]) =>
    columnNames.map((name) => reportRow[name]).find(Boolean) ?? ''
  const parseAmountOrNull = (value: string) =>
    value === '' ? null : parseAmount(value.replace('$', ''))

  const all = lines.map((line, index) => ({
    // Line number in the file, counted from its first line.
    line: above + index + 2,
    date_from: parseReportDay(getFirstFilledCell(line, format.day)),
    date_to: parseReportDay(getFirstFilledCell(line, format.day)),
    dimension: getFirstFilledCell(line, format.name),
    spend: parseAmountOrNull(getFirstFilledCell(line, format.spend)),
    clicks: parseAmountOrNull(getFirstFilledCell(line, format.clicks)),
    conversions: parseAmountOrNull(getFirstFilledCell(line, format.conversions)),
    impressions: parseAmountOrNull(getFirstFilledCell(line, format.impressions)),
  }))
  const findRowError = (row: (typeof all)[number]) => {
    if (!row.date_from) return 'This date isn’t valid.'
    if ([row.spend, row.clicks, row.conversions, row.impressions].some(Number.isNaN))
      return 'One of these values isn’t a number.'
    if (!Number.isInteger(row.conversions ?? 0)) return 'Conversions must be whole numbers.'
    return null
  }
  return {
    format: format.format,
    source: format.source,
    platform: format.platform,
    read: all.filter((row) => !findRowError(row)),
    rejected: all.flatMap((row) => {
      const reason = findRowError(row)
      return reason ? [{ row: row.line, date: row.date_from, reason }] : []
    }),
  }
}

/** Finds the ad platform's report format that has these column headings. */
const findReportFormat = (headings: readonly string[]) =>
  FORMATS.find(({ day, spend }) =>
    [day, spend].every((names) => names.some((name) => headings.includes(name))),
  )

/**
 * Parses the date of a row in an ad report. Returns an empty string for the row with the total,
 * which doesn't begin with a digit.
 */
const parseReportDay = (text: string) => (/^\d/.test(text) && parseWrittenDate(text)) || ''
