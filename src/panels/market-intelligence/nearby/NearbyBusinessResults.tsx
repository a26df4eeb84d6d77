/*
 * Shows the outcome of a nearby search: a heading with the count, notices, and either an empty
 * state or a list whose places can be selected and saved. The search itself, its results and the
 * selection belong to the `search` prop. Selecting a row changes the shared `selection`, from
 * which `selectedPlaces` feeds the save bar, and its buttons hand those places to the parent with
 * a name. Only the name being typed is kept here.
 */
import { useState } from 'react'
import {
  Button,
  EmptyState,
  HelpTrigger,
  List,
  Notice,
  Row,
  SelectBox,
  SelectionBar,
} from '../../../kit/ui/index.ts'
import type { Selection } from '../../../kit/data/index.ts'
import { getPhoneLinkWithExtension } from '../../../lib/phone.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { scrollToResultsIfBarelyVisible } from '../focusAndScroll.ts'
import { Attributions, PlaceLinks } from './Attributions.tsx'
import type { Place } from './nearby.ts'
import type { NearbySearch } from './useNearbySearch.ts'

interface NearbyResultsProps {
  search: NearbySearch
  /** Whether any request of the nearby search is running. */
  busy: boolean
  /**
   * Both callbacks get the trimmed list name and only the selected places, not all that were
   * found. Their results are ignored, so a handler must report its own errors.
   */
  onSaveAsVisitList: (title: string, places: readonly Place[]) => unknown
  onSaveAsResearch: (title: string, places: readonly Place[]) => unknown
}

/** Lists the results of a nearby search. The user can select and save them. */
export function NearbyBusinessResults(props: NearbyResultsProps) {
  // After a filter change, the earlier results remain listed and can still be selected and saved;
  // `hasOutdatedResults` only adds a notice.
  const { searchResponse, searchCount, foundPlaces, hasOutdatedResults, selection } = props.search
  return (
    <>
      {/* The new key remounts the heading after each search, so that its `ref` scrolls to the new
          results. Results of an earlier search can be displayed initially, without scrolling. */}
      <div
        key={searchCount}
        ref={searchCount > 0 ? scrollToResultsIfBarelyVisible : undefined}
        className="qv-market-results-head"
      >
        <p>
          <b>{formatCountWithNoun(foundPlaces.length, 'business', 'businesses')} found</b>
        </p>
        <HelpTrigger title="Businesses found">
          <p>
            Google Maps may limit results in busy areas. Search individual categories or a smaller
            radius to discover more. Only businesses with a location inside the searched circle
            appear. Listings may include home-based businesses; check suitability before visiting.
          </p>
        </HelpTrigger>
      </div>
      {hasOutdatedResults && (
        <Notice>Filters changed. These results are from your previous search.</Notice>
      )}
      {searchResponse?.message && <p>{searchResponse.message}</p>}
      {foundPlaces.length === 0 ? (
        <EmptyState
          icon="search"
          title="No businesses found. Try different types or a larger distance."
        />
      ) : (
        <>
          <SaveSelectedPlacesBar {...props} />
          <List aria-label="Businesses nearby">
            {foundPlaces.map((place) => (
              <PlaceRow key={place.google_place_id} place={place} selection={selection} />
            ))}
          </List>
          <Attributions places={foundPlaces} />
        </>
      )}
    </>
  )
}

function SaveSelectedPlacesBar(props: NearbyResultsProps) {
  const { search, busy, onSaveAsVisitList, onSaveAsResearch } = props
  // Kept in the bar rather than next to the input, which disappears when nothing is selected. A
  // typed name therefore survives clearing the selection, but not a search without results, which
  // removes the whole bar.
  const [listName, setListName] = useState('My business visits')
  // "  Downtown  " is saved as "Downtown", and a name of only spaces disables saving a visit list.
  const trimmedName = listName.trim()
  const { selection, selectedPlaces, foundPlaces } = search
  // The bar gets the ids of all found places, whether selected or not. They must be the same
  // Google place ids that the rows pass to their `SelectBox`, or the bar and the rows would
  // disagree.
  return (
    <SelectionBar
      className="qv-market-keep"
      selection={selection}
      visibleIds={foundPlaces.map((place) => place.google_place_id)}
    >
      {selectedPlaces.length > 0 && (
        <>
          <input
            aria-label="List name"
            maxLength={160}
            value={listName}
            onChange={({ target }) => setListName(target.value)}
          />
          <Button
            tone="primary"
            size="small"
            disabled={busy || !trimmedName}
            onClick={() => onSaveAsVisitList(trimmedName, selectedPlaces)}
          >
            Save visit list
          </Button>
          <Button
            size="small"
            disabled={busy}
            onClick={() => onSaveAsResearch(trimmedName, selectedPlaces)}
          >
            Save to research / Lead Tracker
          </Button>
        </>
      )}
    </SelectionBar>
  )
}

const PlaceRow = ({ place, selection }: { place: Place; selection: Selection<string> }) => {
  const { google_place_id: id, name, category, distance_miles, match_reason } = place
  // The type is checked instead of the truthiness, because 0 is a valid distance and is shown as
  // "0.0 miles". Only a missing distance gives an empty string.
  const distance = typeof distance_miles === 'number' ? `${distance_miles.toFixed(1)} miles` : ''
  // Dropping empty parts avoids stray separators: the category "Dentist" with a distance of 1.26
  // and no address gives "Dentist · 1.3 miles".
  const details = [category, distance, place.formatted_address].filter(Boolean).join(' · ')
  return (
    <Row
      startContent={<SelectBox selection={selection} id={id} label={`Select ${name}`} />}
      title={name}
      note={
        <>
          {details}
          <span className="qv-market-links">
            {place.phone && <a href={getPhoneLinkWithExtension(place.phone)}>{place.phone}</a>}
            <PlaceLinks place={place} />
          </span>
        </>
      }
    >
      <HelpTrigger icon="info" title={`Why ${name} is listed`}>
        <p>{match_reason || 'Matches your selected area.'}</p>
      </HelpTrigger>
    </Row>
  )
}
