/*
 * Renders supplies as a titled list, or nothing if there are none. If the quantity is null, the
 * unit is left out as well, and empty parts leave no double spaces.
 */
import type { Supply } from '../componentRecords.ts'

interface SupplyChipsProps {
  title: string
  supplies: readonly Supply[]
}

export const SupplyChips = ({ title, supplies }: SupplyChipsProps) =>
  supplies.length > 0 && (
    <div className="qv-plan-supplies">
      <small>{title}</small>
      <ul aria-label={title}>
        {supplies.map((supply) => (
          <li key={supply.id}>{formatSupply(supply)}</li>
        ))}
      </ul>
    </div>
  )

/** Returns a supply with its amount, such as "2 lb oats". */
const formatSupply = ({ quantity, unit, name }: Supply): string =>
  (quantity === null ? [name] : [quantity, unit, name]).filter((part) => part !== '').join(' ')
