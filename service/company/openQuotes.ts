import { formatMoney } from '../../src/lib/money.ts'
import { JOBS } from './company.ts'
import { formatDayFromNow } from './dates.ts'

const SENT_QUOTES = JOBS.filter(({ quote }) => quote.status === 'sent')

const formatMoneyWithoutCents = (amount: number) => formatMoney(amount, { wholeUnits: true })

/** Total of all quotes that the customers haven't answered yet. */
export const OPEN_QUOTES_SUM = formatMoneyWithoutCents(
  SENT_QUOTES.reduce((sum, { quote }) => sum + quote.amount, 0),
)

/**
 * A Markdown table of the quotes that the customers haven't answered yet, for the assistant's
 * answers.
 */
export const OPEN_QUOTES = [
  '| Quote | Sent | Amount |',
  '| --- | --- | ---: |',
  ...SENT_QUOTES.map(
    ({ name, quote }) =>
      `| ${name} | ${formatDayFromNow(quote.sentIn)} | ${formatMoneyWithoutCents(quote.amount)} |`,
  ),
].join('\n')
