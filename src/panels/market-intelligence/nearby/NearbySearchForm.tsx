/*
 * Renders the form for a nearby search, from the address and distance to the business types and an
 * optional map. The entered values live in `criteria`, not here: input goes out through its
 * methods and those of `startingPointInput`, and the new values come back as props. Submitting the
 * form calls `onSearch`, while the Find location button and Enter in the address field only look
 * up the address. The fieldset is disabled while a request is running and until the configuration
 * is there.
 */
import { useState } from 'react'
import {
  Button,
  FieldGroup,
  HelpTrigger,
  NumberField,
  Section,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { DISTANCES, isValidSearchRadius } from './nearbySearchState.ts'
import { BusinessTypeFilter } from './BusinessTypeFilter.tsx'
import { SearchAreaMap } from './SearchAreaMap.tsx'
import type { NearbyCriteria } from './useNearbyCriteria.ts'
import type { NearbySearch } from './useNearbySearch.ts'

/**
 * Shown at the custom distance field and again beside the search button. The limits in this text
 * are the `min` and `max` of that field, so they have to be changed together.
 */
const WRONG_DISTANCE = 'Enter a distance from 0.1 to 25 miles.'

interface NearbySearchFormProps {
  criteria: NearbyCriteria
  /**
   * Supplies the found places for the map markers, and tells whether the results are outdated,
   * which changes the text of the search button.
   */
  search: NearbySearch
  /**
   * Also passed on to the map, because a disabled fieldset doesn't stop clicks on an element that
   * isn't a form control.
   */
  busy: boolean
  onSearch: () => void
}

/** Form with the location, distance and business types of a nearby search. */
export function NearbySearchForm({ criteria, search, busy, onSearch }: NearbySearchFormProps) {
  const { values, startingPointInput, config } = criteria
  // `miles` can be the raw text of the custom field, so it may be empty or unfinished while the
  // user types. The map therefore converts it: “2.5” becomes 2.5, while an empty text becomes 0
  // and falls back to 5.
  const { startingPoint, matchingLocations, miles, isCustomDistance } = values
  // Undefined until the configuration has loaded. The button that fills in this address is left
  // out if the field already contains exactly the same text.
  const companyAddress = config.data?.company_address
  const distanceError = isValidSearchRadius(miles) ? null : WRONG_DISTANCE
  // The map is mounted only while its section is open, so the map library isn't requested for
  // users who never open it. Closing the section unmounts the map, and opening it again creates a
  // new one.
  const [isMapOpen, setMapOpen] = useState(false)
  return (
    <form
      className="qv-market-nearby"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load a page and lose the
        // state of the app.
        event.preventDefault()
        onSearch()
      }}
    >
      <fieldset disabled={busy || !config.data}>
        <div className="qv-market-directory">
          <TextField
            label="Near this location"
            placeholder="Address, city and state"
            maxLength={300}
            value={startingPointInput.address}
            onChange={startingPointInput.changeAddress}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return
              // Enter in a text field would otherwise submit the form and start a search. This
              // comes before the address check, so that Enter in an empty field doesn't submit the
              // form either.
              event.preventDefault()
              if (startingPointInput.hasAddress) void startingPointInput.findAndAnnounceLocation()
            }}
            help={getAddressHelp(criteria)}
          />
          <SelectField
            label="Within"
            value={isCustomDistance ? 'custom' : miles}
            onChange={criteria.chooseDistance}
            options={DISTANCES}
          />
          {isCustomDistance && (
            <NumberField
              isTextValue
              label="Custom distance in miles"
              min={0.1}
              max={25}
              step={0.1}
              value={miles}
              error={distanceError}
              onChange={(text) => criteria.changeCriteria({ miles: text })}
            />
          )}
        </div>
        <Toolbar>
          <Button
            size="small"
            disabled={!startingPointInput.hasAddress}
            onClick={() => void startingPointInput.findAndAnnounceLocation()}
          >
            Find location
          </Button>
          {companyAddress && startingPointInput.address !== companyAddress && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => startingPointInput.changeAddress(companyAddress)}
            >
              Use company address
            </Button>
          )}
        </Toolbar>
        {matchingLocations.length > 0 && (
          <FieldGroup
            label="Choose a matching location"
            help="Choose the starting location for this search."
          >
            <div className="qv-market-choices">
              {matchingLocations.map((location, index) => (
                <Button
                  key={`${location.label} ${location.lat} ${location.lng}`}
                  ref={index === 0 ? startingPointInput.firstLocationButton : undefined}
                  size="small"
                  icon="pin"
                  onClick={() => startingPointInput.selectLocation(location)}
                >
                  {location.label}
                  {location.approximate && ' · Approximate location'}
                </Button>
              ))}
            </div>
          </FieldGroup>
        )}
        <BusinessTypeFilter criteria={criteria} />
        {config.data?.maps_key && (
          <Section
            title="Map"
            icon="pin"
            onOpen={() => setMapOpen(true)}
            onClose={() => setMapOpen(false)}
          >
            {isMapOpen && (
              <SearchAreaMap
                mapKey={config.data.maps_key}
                start={startingPoint}
                // Show the default distance while the field is empty.
                miles={Number(miles) || 5}
                places={search.foundPlaces}
                busy={busy}
                onChoose={startingPointInput.selectPointOnMap}
                onArea={startingPointInput.selectAreaOnMap}
              />
            )}
          </Section>
        )}
        <Toolbar>
          <Button type="submit" tone="primary" icon="search" disabled={!criteria.canSearch}>
            {search.hasOutdatedResults ? 'Search updated area' : 'Find nearby businesses'}
          </Button>
          <HelpTrigger title="About nearby searches">
            <p>
              Choose a starting point and distance, then select business types. Distances are
              straight-line miles, not driving distance. Results are businesses found, not a
              complete directory. Employee counts, independent ownership and walk-in availability
              are not assumed.
            </p>
          </HelpTrigger>
          {/* Also say here why the search button is disabled. */}
          {distanceError && <small>{distanceError}</small>}
        </Toolbar>
      </fieldset>
    </form>
  )
}

/**
 * Chooses the help text of the address field. The order of the checks matters: a chosen starting
 * point wins over matching locations, and those win over the general hints. With no starting point
 * and two matches, for example, the result is undefined.
 */
function getAddressHelp({ values, startingPointInput }: NearbyCriteria): string | undefined {
  const { startingPoint, matchingLocations } = values
  if (startingPoint) return `Starting point: ${startingPoint.label}`
  // The locations to choose from have their own help text.
  if (matchingLocations.length > 0) return undefined
  return startingPointInput.hasAddress
    ? 'Find location previews the starting point. Searching also checks the location.'
    : 'Enter a city or street address to start.'
}
