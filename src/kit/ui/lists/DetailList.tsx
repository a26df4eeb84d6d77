import { Fragment, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import { Hint } from './Hint.tsx'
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
  if (filledDetails.length === 0) return empty ? <Hint>{empty}</Hint> : null
  return (
    <dl className={classes('qv-facts', className)}>
      {filledDetails.map(([name, value]) => (
        <Fragment key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </Fragment>
      ))}
    </dl>
  )
}
