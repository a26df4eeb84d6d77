import { Fragment, type ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { HintText } from './HintText.tsx'
import './facts.css'

interface DetailListProps {
  /** Names and values. Empty values aren't shown. */
  details: readonly (readonly [name: string, value: ReactNode])[]
  /** Shown if all values are empty. Without it, nothing is rendered in that case. */
  empty?: string
  className?: string
}

/** A list of details: `<DetailList details={[['Email', email], ['Phone', phone]]} />`. */
export function DetailList({ details, empty, className }: DetailListProps) {
  const filledDetails = details.filter(([, value]) => Boolean(value) || value === 0)
  if (filledDetails.length === 0) return empty ? <HintText>{empty}</HintText> : null
  return (
    <dl className={joinClassNames('qv-facts', className)}>
      {filledDetails.map(([name, value]) => (
        <Fragment key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </Fragment>
      ))}
    </dl>
  )
}
