import { formatMoney } from '../../src/lib/money.ts'
import { JOBS } from './company.ts'
import { shortDate } from './dates.ts'

const SENT_QUOTES = JOBS.filter(({ quote }) => quote.status === 'sent')

const formatWholeMoney = (amount: number) => formatMoney(amount, { wholeUnits: true })

/** Total of all quotes that are waiting for a response. */
export const OPEN_QUOTES_SUM = formatWholeMoney(
  SENT_QUOTES.reduce((sum, { quote }) => sum + quote.amount, 0),
)

/** The assistant's table of these quotes. */
export const OPEN_QUOTES = [
  '| Quote | Sent | Amount |',
  '| --- | --- | ---: |',
  ...SENT_QUOTES.map(
    ({ name, quote }) =>
      `| ${name} | ${shortDate(quote.sentIn)} | ${formatWholeMoney(quote.amount)} |`,
  ),
].join('\n')
