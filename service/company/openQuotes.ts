import { formatMoney } from '../../src/lib/money.ts'
import { JOBS } from './company.ts'
import { shortDate } from './dates.ts'

const SENT = JOBS.filter(({ quote }) => quote.status === 'sent')

const money = (amount: number) => formatMoney(amount, { whole: true })

/** Total of all quotes that are waiting for a response. */
export const OPEN_QUOTES_SUM = money(SENT.reduce((sum, { quote }) => sum + quote.amount, 0))

/** The assistant's table of these quotes. */
export const OPEN_QUOTES = [
  '| Quote | Sent | Amount |',
  '| --- | --- | ---: |',
  ...SENT.map(
    ({ name, quote }) => `| ${name} | ${shortDate(quote.sentIn)} | ${money(quote.amount)} |`,
  ),
].join('\n')
