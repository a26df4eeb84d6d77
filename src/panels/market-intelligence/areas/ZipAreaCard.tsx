import { formatDate } from '../../../lib/time.ts'
import { useState } from 'react'
import { useCopyToClipboard, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Notice,
  Section,
  StatisticCard,
  StatisticCards,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { WebLink } from '../results/WebLink.tsx'
import { getMapSearchUrl, getPostalRoutesUrl } from '../hosts.ts'
import {
  formatCountOrUnavailable,
  formatDollarsOrUnavailable,
  formatPercentOrUnavailable,
} from './areaTexts.ts'
import {
  loadAreaDetails,
  type AreaDetails,
  type Band,
  type ComparisonResult,
  type Profile,
  type ZipArea,
} from './areas.ts'
import { BoundaryMap } from './BoundaryMap.tsx'

interface AreaCardProps {
  area: ZipArea
  /** Id of the comparison that contains the area. */
  researchId: number
  comparisonResult: ComparisonResult
  isSaved: boolean
  isSaving: boolean
  onSave: () => void
  /**
   * Called when the user asks for an outreach plan. `area` contains all details that have loaded so
   * far.
   */
  onPlan: (area: ZipArea) => void
}

const SMALL_AREA_HOUSEHOLDS = 100

/** Shows key figures of a ZIP area. Expand it for details about homes and residents. */
export function ZipAreaCard(props: AreaCardProps) {
  const { area, researchId, comparisonResult, isSaved, isSaving, onSave, onPlan } = props
  const { zip, households } = area
  const [isOpened, setOpened] = useState(false)
  const hasOverview = Boolean(area.place?.label && area.profile)
  const overview = useLoad(
    ['market area overview', researchId, zip],
    (signal) => loadAreaDetails(researchId, zip, 'overview', signal),
    { enabled: !hasOverview && !isOpened },
  )
  const details = useLoad(
    ['market area details', researchId, zip],
    (signal) => loadAreaDetails(researchId, zip, 'all', signal),
    { enabled: isOpened },
  )
  const place = details.data?.place ?? overview.data?.place ?? area.place
  const profile = details.data?.profile ?? overview.data?.profile ?? area.profile
  const isLoading = overview.loading || details.loading
  const isPhone = useIsPhone()
  const olderHomesText = `${formatPercentOrUnavailable(area.older_housing_pct)} built before 1980`
  // The details include the overview, so its error no longer matters once they have loaded.
  const failedOverview = overview.error && !details.data ? overview : null
  const failedLoad = details.error ? details : failedOverview
  return (
    <section className="qv-market-area" aria-label={`ZIP ${zip}`}>
      <Section
        title={place?.label || `ZIP area ${zip}`}
        hint={[
          place?.label && `ZIP ${zip}`,
          `${formatCountOrUnavailable(households)} households`,
          isLoading && 'Loading area context…',
          failedLoad && 'Area details unavailable · expand to retry',
        ]
          .filter(Boolean)
          .join(' · ')}
        {...(!isPhone && { endContent: olderHomesText })}
        mountOnOpen
        onOpen={() => {
          setOpened(true)
          if (isOpened && details.error) void details.reload()
        }}
      >
        {(failedLoad || Boolean(details.data?.warnings.length)) && (
          <Notice
            tone={failedLoad ? 'error' : 'warning'}
            retryLabel="Retry area details"
            retrying={details.refreshing}
            onRetry={() => void details.reload()}
          >
            {failedLoad?.error} {details.data?.warnings.join(' ')}
          </Notice>
        )}
        {typeof households === 'number' && households < SMALL_AREA_HOUSEHOLDS && (
          <p>
            Small area: only {households} estimated occupied households. High percentages here may
            represent very few homes.
          </p>
        )}
        <Homes area={area} />
        <Demographics profile={profile} isLoading={isLoading} />
        <MapAndMailingRoutes
          zip={zip}
          map={details.data?.map ?? null}
          description={place?.description}
          isLoading={isLoading}
        />
        <Sources comparisonResult={comparisonResult} profile={profile} />
      </Section>
      <Toolbar>
        {isSaved && <Badge tone="success">Saved</Badge>}
        {isPhone && <small>{olderHomesText}</small>}
        {profile && (
          <small>
            {formatDollarsOrUnavailable(profile.median_household_income)} median income ·{' '}
            {profile.median_age ?? 'Unavailable'} median age
          </small>
        )}
        <Button size="small" tone="quiet" icon="save" disabled={isSaving} onClick={onSave}>
          {isSaved ? 'Remove saved area' : 'Save area'}
        </Button>
        <Button
          size="small"
          icon="chat"
          onClick={() => onPlan({ ...area, ...(profile && { profile }), ...(place && { place }) })}
        >
          Plan with Quorvin
        </Button>
      </Toolbar>
    </section>
  )
}

const Homes = ({ area }: { area: ZipArea }) => (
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

interface PeopleProps {
  profile: Profile | null | undefined
  isLoading: boolean
}

function Demographics({ profile, isLoading }: PeopleProps) {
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
  const formatMarginOfError = (
    value: number | null | undefined,
    format = formatCountOrUnavailable,
  ) => typeof value === 'number' && `± ${format(value)}`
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

interface RoutesProps {
  zip: string
  map: AreaDetails['map']
  description: string | undefined
  isLoading: boolean
}

function MapAndMailingRoutes({ zip, map, description, isLoading }: RoutesProps) {
  const [isOpen, setOpen] = useState(false)
  const { result, copy } = useCopyToClipboard()
  const [hasCopyFailed, setCopyFailed] = useState(false)
  return (
    <Section
      title="See map & mailing routes"
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      {isOpen && map ? (
        <BoundaryMap boundary={map} zip={zip} />
      ) : (
        <p>{isLoading ? 'Loading ZIP-area map…' : 'The boundary map is unavailable.'}</p>
      )}
      {description && <p>{description}</p>}
      <Toolbar>
        <WebLink to={getMapSearchUrl(`${zip} USA`)}>Open ZIP in Maps</WebLink>
        <Button
          size="small"
          onClick={() => void copy(zip).then((isCopied) => setCopyFailed(!isCopied))}
        >
          {result ?? `Copy ZIP ${zip}`}
        </Button>
        <WebLink to={getPostalRoutesUrl()}>Open USPS routes</WebLink>
      </Toolbar>
      {hasCopyFailed && <p role="alert">Copy this ZIP into USPS: {zip}</p>}
      <small>
        Paste ZIP {zip} into USPS to check current carrier routes, delivery counts and postage. The
        map here shows the Census ZIP area, not USPS routes.
      </small>
    </Section>
  )
}

interface SourcesProps {
  comparisonResult: ComparisonResult
  profile: Profile | null | undefined
}

const Sources = ({ comparisonResult, profile }: SourcesProps) => (
  <Section title="Sources & limits">
    <small>{comparisonResult.limitations}</small>
    <small>
      Owner occupancy uses occupied housing units; housing age and single-family percentages use all
      housing units. Single-family includes attached and detached homes.
    </small>
    {profile?.limits && <small>{profile.limits}</small>}
    <small>
      Housing retrieved {formatDate(comparisonResult.retrieved_at)}
      {profile && `; demographics retrieved ${formatDate(profile.retrieved_at)}`}. Estimates are not
      a prediction of sales.
    </small>
    <p className="qv-market-links">
      {comparisonResult.source_url && (
        <WebLink to={comparisonResult.source_url}>Census housing estimates</WebLink>
      )}
      {profile?.source_urls.map((address, index) => (
        <WebLink key={address} to={address}>
          Demographics {index + 1}
        </WebLink>
      ))}
      {comparisonResult.boundary_source && (
        <WebLink to={comparisonResult.boundary_source}>Census boundaries</WebLink>
      )}
    </p>
  </Section>
)
