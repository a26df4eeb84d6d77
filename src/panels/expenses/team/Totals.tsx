import { plural } from '../../../lib/text.ts'
import { formatMinor, type CurrencyTotal } from './team.ts'

/** Each currency by itself: nothing here converts them. */
export const Totals = ({ totals }: { totals: readonly CurrencyTotal[] }) => (
  <ul className="qv-expense-currencies">
    {totals.map(({ currency, total_minor, count, by_category }) => (
      <li key={currency} className="qv-shape-container">
        <strong>{formatMinor(total_minor, currency)}</strong>
        <small>{plural(count ?? 0, 'expense')}</small>
        {Object.entries(by_category)
          .toSorted(([, a], [, b]) => b - a)
          .map(([name, units]) => (
            <div key={name}>
              <span>{name}</span>
              <span>{formatMinor(units, currency)}</span>
              <i style={{ width: `${total_minor > 0 ? (units / total_minor) * 100 : 0}%` }} />
            </div>
          ))}
      </li>
    ))}
  </ul>
)
