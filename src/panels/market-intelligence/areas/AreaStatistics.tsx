/*
 * Renders the census figures of one ZIP area: its housing, and the people who live there. Housing
 * figures come with the area itself, whereas the demographics need a profile that may be missing
 * or still loading. Both draw their shares with the same bar chart, which limits bar widths to
 * 0–100%. A missing percentage gets an empty bar next to the text "Unavailable", so it can be told
 * apart from a real zero.
 */
import { Section, StatisticCard, StatisticCards } from '../../../kit/ui/index.ts'
import {
  formatCountOrUnavailable,
  formatDollarsOrUnavailable,
  formatPercentOrUnavailable,
} from './areaTexts.ts'
import type { Band, Profile, ZipArea } from './areas.ts'

/** Statistics about the homes in a ZIP area. */
export const Homes = ({ area }: { area: ZipArea }) => (
  <Section title="Homes & outreach size" initiallyOpen>
    <PercentageBars
      bands={[
        { label: 'Built before 1980', percent: area.older_housing_pct },
        { label: 'Owner occupied', percent: area.owner_occupied_pct },
        { label: 'Single-family', percent: area.single_family_pct },
      ]}
    />
    <small>
      {formatCountOrUnavailable(area.households)} occupied households
      {typeof area.older_housing_units === 'number' &&
        `; ${formatCountOrUnavailable(area.older_housing_units)} housing units built before 1980`}
      . Housing age is not roof age. These are separate statistics, not a count of homes meeting all
      three conditions.
    </small>
  </Section>
)

interface DemographicsProps {
  /**
   * Null and undefined are treated alike: both show the placeholder sections.
   */
  profile: Profile | null | undefined
  /**
   * Matters only while there is no profile. A profile that is already present is shown even if
   * loading continues.
   */
  isLoading: boolean
}

/** Statistics about the people who live in a ZIP area. */
export function Demographics({ profile, isLoading }: DemographicsProps) {
  if (!profile)
    return (
      <>
        <Section title="People & household income">
          <p>
            {isLoading
              ? 'Loading demographics…'
              : 'Demographic estimates are unavailable. Use Retry area details to try again.'}
          </p>
        </Section>
        <Section title="Work & occupations">
          <p>Occupation estimates are unavailable.</p>
        </Section>
      </>
    )
  // Gives false when the margin is missing, so the card gets no note. A margin of 0 is a number
  // and is shown as "± 0".
  const formatMarginOfError = (
    value: number | null | undefined,
    format = formatCountOrUnavailable,
  ) => typeof value === 'number' && `± ${format(value)}`
  // The median age passes its own format because the default one rounds to whole numbers, which
  // would turn a margin of 0.4 into "± 0" instead of "± 0.4". Income passes the dollar format, so
  // its margin has the same unit as its value.
  return (
    <>
      <Section title="People & household income">
        <StatisticCards>
          <StatisticCard
            label="Residents"
            value={formatCountOrUnavailable(profile.population)}
            note={formatMarginOfError(profile.population_moe)}
          />
          <StatisticCard
            label="Median age"
            value={profile.median_age ? `${profile.median_age} years` : 'Unavailable'}
            note={formatMarginOfError(profile.median_age_moe, (value) => String(value))}
          />
          <StatisticCard
            label="Median household income"
            value={formatDollarsOrUnavailable(profile.median_household_income)}
            note={formatMarginOfError(profile.income_moe, formatDollarsOrUnavailable)}
          />
        </StatisticCards>
        <h5>Age of residents</h5>
        <PercentageBars bands={profile.age} />
        <h5>Household income</h5>
        <PercentageBars bands={profile.income} />
        <small>
          ACS {profile.estimate_period} estimates. “±” is the Census 90% margin of error; chart
          bands also have sampling uncertainty.
        </small>
      </Section>
      <Section title="Work & occupations">
        <PercentageBars bands={profile.occupation} />
        <small>
          Employed civilian residents age 16+, grouped by occupation. This describes people living
          here, not jobs or businesses located here.
        </small>
      </Section>
    </>
  )
}

/** Horizontal bar chart of percentages. */
const PercentageBars = ({ bands }: { bands: readonly Band[] }) => (
  <ul className="qv-market-bands">
    {bands.map(({ label, percent }) => (
      <li key={label}>
        <span>{label}</span>
        <b>{formatPercentOrUnavailable(percent)}</b>
        <i>
          <i style={{ width: `${Math.max(0, Math.min(100, percent ?? 0))}%` }} />
        </i>
      </li>
    ))}
  </ul>
)
