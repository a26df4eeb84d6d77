/*
 * Shows one ZIP area as an expandable card with buttons for saving it and for planning outreach.
 * The area's basic figures come from the comparison, while its place, profile, map and warnings
 * come from a separate details load that is told whether the card has been opened. The expanded
 * part passes these on to the statistics, the map and the list of sources. The buttons only call
 * back: the parent does the saving and creates the plan message.
 */
import { formatDate } from '../../../lib/time.ts'
import { useState } from 'react'
import { useCopyToClipboard } from '../../../kit/data/index.ts'
import { Badge, Button, Notice, Section, Toolbar, useIsPhone } from '../../../kit/ui/index.ts'
import { WebLink } from '../results/WebLink.tsx'
import { getMapSearchUrl, getPostalRoutesUrl } from '../hosts.ts'
import {
  formatCountOrUnavailable,
  formatDollarsOrUnavailable,
  formatPercentOrUnavailable,
} from './areaTexts.ts'
import type { AreaDetails, ComparisonResult, Profile, ZipArea } from './areas.ts'
import { Demographics, Homes } from './AreaStatistics.tsx'
import { BoundaryMap } from './BoundaryMap.tsx'
import { useAreaDetails } from './useAreaDetails.ts'

interface AreaCardProps {
  area: ZipArea
  /** Id of the comparison that contains the area. */
  researchId: number
  /**
   * Supplies what is the same for all areas of the comparison: limitations, retrieval date and
   * source links.
   */
  comparisonResult: ComparisonResult
  isSaved: boolean
  /**
   * True while any area of the comparison is being saved, not just this one.
   */
  isSaving: boolean
  onSave: () => void
  /**
   * Called when the user asks for an outreach plan. `area` contains all details that have loaded so
   * far.
   */
  onPlan: (area: ZipArea) => void
}

/**
 * Below this, percentages are easily misread: with 40 households, 5% is only 2 homes. An area with
 * 99 households gets the hint, one with 100 doesn't, and neither does one whose count is missing.
 */
const SMALL_AREA_HOUSEHOLDS = 100

/** Shows key figures of a ZIP area. Expand it for details about homes and residents. */
export function ZipAreaCard(props: AreaCardProps) {
  const { area, researchId, comparisonResult, isSaved, isSaving, onSave, onPlan } = props
  // The title falls back to the ZIP if the place is missing or its label is empty. With a label,
  // the ZIP moves to the hint, so it is shown either way.
  const { zip, households } = area
  // Stays true after the card is closed again, so it means "opened at least once", not "open now".
  const [hasBeenOpened, setHasBeenOpened] = useState(false)
  // Place and profile can still be missing here. For the plan they are only merged into the area
  // when present, so a missing one doesn't overwrite what the area already has.
  const { place, profile, isLoading, error, detailsLoad } = useAreaDetails(
    area,
    researchId,
    hasBeenOpened,
  )
  // Warnings can accompany details that loaded successfully, so the notice appears for them even
  // without an error, in a milder tone.
  const warnings = detailsLoad.data?.warnings ?? []
  const isPhone = useIsPhone()
  // Shown at the end of the section heading, or in the toolbar on phones, but not in both.
  const olderHomesText = `${formatPercentOrUnavailable(area.older_housing_pct)} built before 1980`
  return (
    <section className="qv-market-area" aria-label={`ZIP ${zip}`}>
      <Section
        title={place?.label || `ZIP area ${zip}`}
        hint={[
          place?.label && `ZIP ${zip}`,
          `${formatCountOrUnavailable(households)} households`,
          isLoading && 'Loading area context…',
          error && 'Area details unavailable · expand to retry',
        ]
          .filter(Boolean)
          .join(' · ')}
        {...(!isPhone && { endContent: olderHomesText })}
        mountOnOpen
        onOpen={() => {
          // `hasBeenOpened` in the next line still has its value from the last render. The first
          // opening therefore only sets the flag, and a later opening retries if the details
          // failed to load.
          setHasBeenOpened(true)
          if (hasBeenOpened && detailsLoad.error) void detailsLoad.reload()
        }}
      >
        {(error || warnings.length > 0) && (
          <Notice
            tone={error ? 'error' : 'warning'}
            retryLabel="Retry area details"
            retrying={detailsLoad.refreshing}
            onRetry={() => void detailsLoad.reload()}
          >
            {error} {warnings.join(' ')}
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
          map={detailsLoad.data?.map ?? null}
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

interface RoutesProps {
  zip: string
  /**
   * Null while the details are loading as well as when there is no boundary. `isLoading` decides
   * which of the two texts appears.
   */
  map: AreaDetails['map']
  description: string | undefined
  isLoading: boolean
}

function MapAndMailingRoutes({ zip, map, description, isLoading }: RoutesProps) {
  // The map is only mounted while this section is open, so its tiles aren't requested before that.
  // Closing the section unmounts it, which also resets the zoom and lets failed tiles be tried
  // again.
  const [isOpen, setOpen] = useState(false)
  const { result, copy } = useCopyToClipboard()
  // Copying can fail, for example when the browser denies access to the clipboard. The ZIP is then
  // shown as text to copy by hand, until a later attempt succeeds.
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
  /**
   * Without a profile, its limits, retrieval date and links are left out, and the housing sources
   * still appear.
   */
  profile: Profile | null | undefined
}

/**
 * Links with an empty address are skipped for the housing and boundary sources. The demographic
 * links have no titles of their own, so they are numbered from 1 in the order received.
 */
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
