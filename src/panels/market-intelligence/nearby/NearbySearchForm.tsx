import { useState } from 'react'
import {
  Button,
  CheckboxField,
  FieldGroup,
  HelpTrigger,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { DISTANCES, isValidSearchRadius, MAX_TYPES, type Place } from './nearby.ts'
import { SearchAreaMap } from './SearchAreaMap.tsx'
import type { NearbyCriteria } from './useNearbyCriteria.ts'

const WRONG_DISTANCE = 'Enter a distance from 0.1 to 25 miles.'

interface NearbySearchFormProps {
  criteria: NearbyCriteria
  /** Results of the last search, for the map. */
  places: readonly Place[]
  busy: boolean
  onSearch: () => void
}

export function NearbySearchForm({ criteria, places, busy, onSearch }: NearbySearchFormProps) {
  const { form, address, hasAddress, config } = criteria
  const { start, choices, miles, isCustom } = form
  const companyAddress = config.data?.company_address
  const error = isValidSearchRadius(miles) ? null : WRONG_DISTANCE
  const hint = hasAddress
    ? 'Find location previews the starting point. Searching also checks the location.'
    : 'Enter a city or street address to start.'
  const [isMapOpen, setMapOpen] = useState(false)
  return (
    <form
      className="qv-market-nearby"
      onSubmit={(event) => {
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
            value={address}
            onChange={criteria.changeAddress}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return
              event.preventDefault()
              if (hasAddress) void criteria.findLocation()
            }}
            help={start ? `Starting point: ${start.label}` : choices.length === 0 && hint}
          />
          <SelectField
            label="Within"
            value={isCustom ? 'custom' : miles}
            onChange={criteria.chooseDistance}
            options={DISTANCES}
          />
          {isCustom && (
            <NumberField
              isTextValue
              label="Custom distance in miles"
              min={0.1}
              max={25}
              step={0.1}
              value={miles}
              error={error}
              onChange={(text) => criteria.changeCriteria({ miles: text })}
            />
          )}
        </div>
        <Toolbar>
          <Button size="small" disabled={!hasAddress} onClick={() => void criteria.findLocation()}>
            Find location
          </Button>
          {companyAddress && address !== companyAddress && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => criteria.changeAddress(companyAddress)}
            >
              Use company address
            </Button>
          )}
        </Toolbar>
        {choices.length > 0 && (
          <FieldGroup
            label="Choose a matching location"
            help="Choose the starting location for this search."
          >
            <div className="qv-market-choices">
              {choices.map((choice, index) => (
                <Button
                  key={`${choice.label} ${choice.lat} ${choice.lng}`}
                  ref={index === 0 ? criteria.firstChoice : undefined}
                  size="small"
                  icon="pin"
                  onClick={() => criteria.selectStartingPoint(choice)}
                >
                  {choice.label}
                  {choice.approximate && ' · Approximate location'}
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
                start={start}
                miles={Number(miles) || 5}
                places={places}
                busy={busy}
                onChoose={(point) => criteria.selectPointOnMap(point, 'Selected map point')}
                onArea={criteria.selectArea}
              />
            )}
          </Section>
        )}
        <Toolbar>
          <Button type="submit" tone="primary" icon="search" disabled={!criteria.isComplete}>
            {form.searchResponse && form.isChanged
              ? 'Search updated area'
              : 'Find nearby businesses'}
          </Button>
          <HelpTrigger title="About nearby searches">
            <p>
              Choose a starting point and distance, then select business types. Distances are
              straight-line miles, not driving distance. Results are businesses found, not a
              complete directory. Employee counts, independent ownership and walk-in availability
              are not assumed.
            </p>
          </HelpTrigger>
          {error && <small>{error}</small>}
        </Toolbar>
      </fieldset>
    </form>
  )
}

/**
 * Lets the user choose which types of businesses to search for. If none is selected, all types are
 * included.
 */
function BusinessTypeFilter({ criteria }: { criteria: NearbyCriteria }) {
  const { form, config, changeForm, changeCriteria } = criteria
  const { types, goal, suggested } = form
  const categories = config.data?.categories ?? {}
  const formatCategoryLabels = (keys: readonly string[]) =>
    keys.map((key) => categories[key]?.label ?? key).join(' · ')
  return (
    <Section
      title="Business types"
      icon="building"
      hint={types.length > 0 ? formatCategoryLabels(types) : 'All types'}
    >
      <TextAreaField
        label="What are you looking for? (optional)"
        placeholder="Describe the businesses you want to reach and why."
        rows={2}
        maxLength={500}
        value={goal}
        onChange={(text) => changeForm({ goal: text, suggested: null })}
      />
      <Toolbar>
        <Button
          size="small"
          icon="sparkles"
          disabled={goal.trim().length < 5}
          onClick={() => void criteria.suggestTypes()}
        >
          Suggest business types
        </Button>
        <HelpTrigger title="Suggested business types">
          <p>
            Quorvin suggests categories from your goal. Review and apply them before searching. This
            does not contact businesses or invent their employee counts.
          </p>
        </HelpTrigger>
      </Toolbar>
      {suggested && (
        <Toolbar role="status">
          <span>
            <b>Suggested types</b>{' '}
            {formatCategoryLabels(suggested) ||
              'No specific category suggested. Choose types below.'}
          </span>
          {suggested.length > 0 && (
            <Button
              size="small"
              onClick={() =>
                changeCriteria({ types: suggested.slice(0, MAX_TYPES), suggested: null })
              }
            >
              Use these types
            </Button>
          )}
        </Toolbar>
      )}
      <FieldGroup label={`Choose up to ${MAX_TYPES} types.`}>
        <div className="qv-market-types">
          {Object.entries(categories).map(([key, { label }]) => (
            <CheckboxField
              key={key}
              label={label}
              value={types.includes(key)}
              disabled={types.length >= MAX_TYPES && !types.includes(key)}
              onChange={(isChosen) =>
                changeCriteria({
                  types: isChosen ? [...types, key] : types.filter((other) => other !== key),
                })
              }
            />
          ))}
        </div>
      </FieldGroup>
      {types.length > 0 && (
        <div>
          <Button tone="quiet" size="small" onClick={() => changeCriteria({ types: [] })}>
            All types
          </Button>
        </div>
      )}
    </Section>
  )
}
