import { UiIcon } from '../../../kit/icons/index.ts'

interface RatingProps {
  value: number | string | null | undefined
  note?: string
}

/** Stars, as a number; nothing for what nobody has rated. */
export const Rating = ({ value, note }: RatingProps) =>
  Number(value) > 0 && (
    <span className="qv-market-rating">
      <UiIcon name="star" />
      {value}
      {note && ` ${note}`}
    </span>
  )
