/*
 * Checks that one campaign report gives the same figures whether it is separated by commas, tabs
 * or semicolons, and with either style of decimal and thousands signs.
 */
import { expect, test } from 'vitest'
import { parseAdReport } from './reports.ts'

const HEADINGS = ['Campaign', 'Day', 'Cost', 'Clicks', 'Impr.', 'Conversions']

test.each([
  [
    'with its title',
    [',', ...['"1,250.50"', '12', '"1,300"', '2.00']],
    '"December 1, 2026 - Today"',
  ],
  ['for Excel', ['\t', ...['1,250.50', '12', '1,300', '2.00']], 'December 1, 2026 - Today'],
  ['with European number formats', [';', ...['1.250,50', '12', '1.300', '2,00']], 'All time'],
])(
  'importing a campaign report %s skips the lines above its headings',
  (_, [between = '', ...figures], period) => {
    const rows = [HEADINGS, ['Storm', '22.12.2026', ...figures], ['Total', '--', ...figures]]
    const table = rows.map((cells) => cells.join(between))
    expect(parseAdReport(['Campaign report', period, ...table].join('\r\n'))).toMatchObject({
      format: 'Google Ads',
      read: [
        {
          line: 4,
          date_from: '2026-12-22',
          spend: 1250.5,
          clicks: 12,
          impressions: 1300,
          conversions: 2,
        },
      ],
      rejected: [{ row: 5, reason: 'This date isn’t valid.' }],
    })
  },
)
