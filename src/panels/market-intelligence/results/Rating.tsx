import { UiIcon } from '../../../kit/icons/index.ts'

interface RatingProps {
  value: number | string | null | undefined
  note?: string
}

/**
 * Shows the rating of a business as a star and a number. Renders nothing if the business has no
 * rating.
 */
export const Rating = ({ value, note }: RatingProps) =>
  Number(value) > 0 && (
    <span className="qv-market-rating">
      <UiIcon name="star" />
      {value}
      {note && ` ${note}`}
    </span>
  )
