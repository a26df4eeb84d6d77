import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatCentsWithCurrency, type CurrencyTotal } from './team.ts'

/** Shows a separate total for each currency, because the app doesn't convert them. */
export const CurrencyTotals = ({ totals }: { totals: readonly CurrencyTotal[] }) => (
  <ul className="qv-expense-currencies">
    {totals.map(({ currency, total_minor, count, by_category }) => (
      <li key={currency} className="qv-shape-container">
        <strong>{formatCentsWithCurrency(total_minor, currency)}</strong>
        <small>{formatCountWithNoun(count ?? 0, 'expense')}</small>
        {Object.entries(by_category)
          .toSorted(([, a], [, b]) => b - a)
          .map(([name, hundredths]) => (
            <div key={name}>
              <span>{name}</span>
              <span>{formatCentsWithCurrency(hundredths, currency)}</span>
              <i style={{ width: `${total_minor > 0 ? (hundredths / total_minor) * 100 : 0}%` }} />
            </div>
          ))}
      </li>
    ))}
  </ul>
)
