import { UiIcon } from '../../../kit/icons/index.ts'

/** Stars, as a number. */
export const Rating = ({ value, note }: { value: number | string; note?: string }) => (
  <span className="qv-market-rating">
    <UiIcon name="star" />
    {value}
    {note && ` ${note}`}
  </span>
)
